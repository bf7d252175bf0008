// A date field, on which `npm run bench` measures the calendar.
import { UiDateRange } from '~/morvel_controls/ui_date_range/ui_date_range';
import { FormControl } from '~/ravel_app/forms/form_control';

const control = new FormControl<Date>();

export const DatePage = () => <UiDateRange control={control} />;

// Date fields, and the calendars that they open.
import { UiDateRange } from '~/morvel_controls/ui_date_range/ui_date_range';
import { UiDatePicker } from '~/ravel_app/controls/ui_date_picker/ui_date_picker';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { UiLabel } from '~/ravel_app/controls/ui_label/ui_label';
import { FormControl } from '~/ravel_app/forms/form_control';
import type { GalleryEntry } from './entry';
import { FailedForm } from './failed_form';

const now = new Date();
const day = (days: number) => new FormControl(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days));

export const calendars: GalleryEntry[] = [
  {
    title: 'Период',
    show: () => (
      <>
        <UiLabel text="Дата от - до" forKey="period" />
        <UiDateRange name="period" control={day(-20)} endDate={day(-3)} minDate={day(-3650)} maxDate={day(0)} />
      </>
    ),
  },
  { title: 'Одна дата, без границ', show: () => <UiDateRange control={new FormControl()} /> },
  {
    title: 'Только значок',
    show: () => <UiDateRange control={day(-7)} endDate={day(0)} theme={{ iconOnly: true }} />,
  },
  {
    title: 'Дата исполнения',
    show: () => (
      <>
        <UiLabel text="Дата исполнения платежа" forKey="fireDate" />
        <UiDatePicker name="fireDate" control={new FormControl()} firstDate={now} />
        <UiDatePicker control={day(3)} firstDate={now} />
      </>
    ),
  },
  {
    title: 'С ошибкой',
    show: () => (
      <FailedForm text="Выберите дату">
        <UiDatePicker control={new FormControl()} firstDate={now} />
        <UiDateRange control={new FormControl()} />
        <UiErrors />
      </FailedForm>
    ),
  },
];

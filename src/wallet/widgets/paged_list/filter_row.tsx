// The row above a list in which the customer enters a search text and chooses the first and last day.
import type { ComponentChildren } from 'preact';
import { debounceTime, filter, map, merge } from 'rxjs';
import { UiDateRange } from '~/morvel_controls/ui_date_range/ui_date_range';
import { UiTextButton } from '~/ravel_app/controls/ui_button/ui_text_button';
import { UiInput } from '~/ravel_app/controls/ui_input/ui_input';
import { dateToText } from '~/ravel_app/date_utils/date_format';
import { FormControl } from '~/ravel_app/forms/form_control';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import { firstDay } from '~/wallet/core/history/first_day';
import css from './paged_list.module.css';

/** Whole days, including the first and the last. */
export type Period = { readonly start: Date; readonly end: Date };

export class FilterModel {
  readonly search = new FormControl<string>();
  readonly startDate = new FormControl<Date>();
  readonly endDate = new FormControl<Date>();

  /**
   * Emits when the customer chooses a period. The calendar sets the two dates one after the other, so the short delay
   * waits for the second one.
   */
  readonly periodChanges = merge(this.startDate.valueChanges, this.endDate.valueChanges).pipe(
    debounceTime(100),
    map(() => this.period),
    filter((period) => period !== undefined),
  );

  get period(): Period | undefined {
    const [start, end] = [this.startDate.value, this.endDate.value];
    return start && end && { start, end };
  }

  /** Sets the period in the calendar without making `periodChanges` emit. */
  setPeriod(period: Period | undefined): void {
    this.startDate.setValue(period?.start, { emitEvent: false });
    this.endDate.setValue(period?.end, { emitEvent: false });
  }
}

type Props = {
  model: FilterModel;
  withDates?: boolean;
  /** The period that the customer has chosen. The list shows no other days. */
  period: Period | undefined;
  /**
   * Called when the customer taps the button that removes the period. The calendar can change the period, but not
   * remove it.
   */
  onReset(): void;
};

/** Fills one row of the surrounding grid, or two while a period is chosen. */
export class FilterRow extends L10n(State<Props>) {
  private readonly minDate = new FormControl(firstDay());

  build(): ComponentChildren {
    const { model, withDates = true, period, onReset } = this.props;
    // The last day that can be chosen. Created again at each draw, because midnight may have passed.
    const today = new FormControl(new Date());
    return (
      <>
        <div class={css.filter}>
          <UiInput name="find" control={model.search} placeholder={this.l10n('cbrpm_history.searchPlaceholder')} />
          {withDates && (
            <UiDateRange
              control={model.startDate}
              endDate={model.endDate}
              minDate={this.minDate}
              maxDate={today}
              theme={{ iconOnly: true }}
            />
          )}
        </div>
        {period && (
          <UiTextButton variant="suffixIcon" icon="close" onTap={onReset}>
            {this.l10n('calendar.reset')} {dateToText.format(period.start)} – {dateToText.format(period.end)}
          </UiTextButton>
        )}
      </>
    );
  }
}

// A field for a date, or for a range if `endDate` is given. A tap opens the calendar sheet.
import type { ComponentChildren } from 'preact';
import { calendarSheet } from '~/morvel_controls/calendar/calendar_double';
import { replaceable } from '~/ravel_app/app/replaceable';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { UiInput } from '~/ravel_app/controls/ui_input/ui_input';
import { dateToText, parseDate } from '~/ravel_app/date_utils/date_format';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { navigatorOf } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import css from './ui_date_range.module.css';
import { UiDateRangeTheme } from './ui_date_range_theme';

type Props = ThemeKey & {
  /** The date, or the start of the range. */
  control: FormControl<Date>;
  endDate?: FormControl<Date>;
  /** The first and the last day that can be picked. A change doesn't affect a calendar that is already open. */
  minDate?: FormControl<Date>;
  maxDate?: FormControl<Date>;
  theme?: UiDateRangeTheme;
};

class DefaultDateRange extends UnSubscriber(L10n(State<Props>)) {
  private readonly controls = [this.props.control, this.props.endDate].filter((control) => control !== undefined);
  /**
   * The text that the field shows for the current dates. Today's date stands for a missing one. If the field contains
   * any other text when it loses the focus, the customer has typed a date.
   *
   * Compare the field with this stored text, not with a new `textOfDates()`. After midnight, `textOfDates` returns
   * another day, so yesterday's date in the field would look as if it had been typed.
   */
  private textShown = this.textOfDates();
  private readonly dateText = new FormControl(this.textShown);
  private sheet: Route<readonly Date[]> | undefined;

  override initState(): void {
    super.initState();
    for (const control of this.controls) {
      this.subscriptions.add(control.addChangeHandler(this.showDates));
      // Both subscriptions are needed. Values set with `onlyOwner` don't reach the change handlers, and values set with
      // `emitEvent: false` don't reach `valueChanges`.
      this.subscriptions.add(control.valueChanges.subscribe(this.showDates));
    }
  }

  build(): ComponentChildren {
    const { name, variant, endDate } = this.props;
    const theme = CascadeTheme.of(this, UiDateRangeTheme, this.props.theme);
    const button = (
      <button
        type="button"
        class={theme.iconOnly ? css.icon : css.cover}
        style={UiDateRangeTheme.style(theme)}
        aria-label={this.l10n('calendar.headerText')}
        aria-haspopup="dialog"
        onClick={this.open}
      >
        <Icon name={theme.icon} size={theme.iconOnly ? 22 : theme.iconSize} />
      </button>
    );
    if (theme.iconOnly) return button;
    return (
      <div class={css.field} onFocusOut={this.applyTypedDates}>
        <UiInput
          name={name}
          variant={variant}
          // With large text, two dates need two lines.
          type={theme.inputType ?? (endDate ? 'textarea' : 'date')}
          theme={theme.inputTheme}
          control={this.dateText}
          onTap={this.open}
        />
        {button}
      </div>
    );
  }

  override dispose(): void {
    this.sheet?.close();
    super.dispose();
  }

  private textOfDates(): string {
    return this.controls.map(({ value }) => dateToText.format(value ?? new Date())).join(' - ');
  }

  private readonly showDates = (): void => {
    this.textShown = this.textOfDates();
    this.dateText.setValue(this.textShown);
  };

  private readonly open = async (): Promise<void> => {
    const { control, endDate, minDate, maxDate } = this.props;
    this.sheet = calendarSheet(this.l10n('calendar.headerText'), {
      range: endDate !== undefined,
      startDate: control.value,
      endDate: endDate?.value,
      minDate: minDate?.value,
      maxDate: maxDate?.value,
    });
    const dates = await navigatorOf(this).push(this.sheet);
    if (dates) this.setDates(dates);
  };

  private setDates(dates: readonly Date[]): void {
    for (const [index, control] of this.controls.entries()) control.setValue(dates[index]);
  }

  /**
   * Applies dates that were typed on a keyboard. A date outside the bounds is replaced by the nearest allowed date. If
   * the text isn't a date, the field shows the previous dates again.
   */
  private readonly applyTypedDates = (): void => {
    const text = this.dateText.value ?? '';
    if (text !== this.textShown) {
      const dates = text.split(' - ').map((part) => this.withinBounds(parseDate(part)));
      if (dates.length === this.controls.length && dates.every((date) => date !== undefined)) {
        this.setDates(dates.sort((a, b) => a.getTime() - b.getTime()));
      }
    }
    this.showDates();
  };

  private withinBounds(date: Date | undefined): Date | undefined {
    const { minDate, maxDate } = this.props;
    if (date && maxDate?.value && date > maxDate.value) return maxDate.value;
    if (date && minDate?.value && date < minDate.value) return minDate.value;
    return date;
  }
}

export const UiDateRange = replaceable('UiDateRange', DefaultDateRange);

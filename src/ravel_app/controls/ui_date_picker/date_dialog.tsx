// Dialog in which the customer picks or types the day for a date field.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { CompleteOf } from '~/ravel_app/themes/define_theme';
import { Route } from '~/toolkit/route';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import type { Bounds, CalendarViewType } from './calendar_grids';
import { CalendarItemTheme } from './calendar_item_theme';
import { calendarTexts } from './calendar_texts';
import css from './date_dialog.module.css';
import { PagedCalendar } from './paged_calendar';
import { TypedDate } from './typed_date';
import type { UiDatePickerTheme } from './ui_date_picker_theme';

type Props = {
  bounds: Bounds;
  selected?: Date;
  displayedDate: Date;
  theme: CompleteOf<typeof UiDatePickerTheme>;
  onPicked(date?: Date): void;
};

/**
 * Returns a route that opens the dialog when it is pushed to a navigator. The route's result is the picked day, or
 * undefined if the customer cancels.
 */
export function dateDialog(label: string, options: Omit<Props, 'onPicked'>): Route<Date> {
  const close = (date?: Date) => route.close(date);
  const route: Route<Date> = new Route(() => <DateDialog {...options} onPicked={close} />, {
    look: 'fade',
    barrier: 'rgb(0 0 0 / 54%)',
    onBarrierTap: () => close(),
    // Keeps the text field and the buttons above the on-screen keyboard.
    safeArea: () => true,
    label,
  });
  return route;
}

class DateDialog extends L10n(State<Props>) {
  private view: CalendarViewType = 'day';
  private displayedDate = this.props.displayedDate;
  private isTyping = false;

  build(): ComponentChildren {
    const { isTyping } = this;
    const { bounds, selected, theme, onPicked } = this.props;
    const colors = {
      colorScheme: theme.brightness,
      '--app-card-color': theme.surfaceColor,
      '--app-text-color': theme.onSurfaceColor,
      '--app-primary-color': theme.primaryColor,
      '--app-on-primary-color': theme.onPrimaryColor,
      '--app-error-color': theme.errorColor,
      '--header-color': theme.primaryContainerColor,
      '--action-color': theme.secondaryColor,
    };
    const inputTheme = {
      fillColor: theme.backgroundColor,
      textColor: theme.onBackgroundColor,
      contentPadding: theme.backgroundColor && '0 12px',
      // Select the old day when the text field gets the focus, so that typing replaces it. The field has no room for
      // more digits.
      selectAllOnFocus: true,
    };
    return (
      <div
        class={css.dialog}
        style={{ ...CalendarItemTheme.style(CascadeTheme.of(this, CalendarItemTheme)), ...colors }}
      >
        <ScrollArea class={css.body}>
          {isTyping ? <TypedDate {...{ bounds, selected, onPicked, inputTheme }} /> : this.calendar()}
        </ScrollArea>
        <div class={css.actions}>
          <button
            type="button"
            class={css.action}
            aria-label={isTyping ? 'Показать календарь' : 'Ввести дату'}
            onClick={this.toggleTyping}
          >
            <Icon name={isTyping ? 'calendar' : 'edit'} size={20} />
          </button>
          <button type="button" class={css.action} onClick={() => onPicked()}>
            Отмена
          </button>
        </div>
      </div>
    );
  }

  private calendar(): ComponentChildren {
    const { view, displayedDate } = this;
    const { bounds, selected } = this.props;
    return (
      <PagedCalendar
        key={view}
        view={view}
        bounds={bounds}
        texts={calendarTexts(this.l10n)}
        start={view === 'day' ? selected : displayedDate}
        displayedDate={displayedDate}
        onPick={this.pick}
        onChangeViewType={this.show}
      />
    );
  }

  private readonly toggleTyping = (): void => {
    this.isTyping = !this.isTyping;
    this.redraw();
  };

  private readonly show = (view: CalendarViewType, date: Date) => {
    this.view = view;
    this.displayedDate = date;
    this.redraw();
  };

  private readonly pick = (date: Date) => {
    if (this.view === 'day') this.props.onPicked(date);
    else this.show(this.view === 'year' ? 'month' : 'day', date);
  };
}

// A date field that looks like a select. A tap opens a dialog with a calendar.
import type { ComponentChildren } from 'preact';
import { replaceable } from '~/ravel_app/app/replaceable';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { fieldAttributes } from '~/ravel_app/controls/ui_label/field_attributes';
import selectCss from '~/ravel_app/controls/ui_select/ui_select.module.css';
import { UiSelectTheme } from '~/ravel_app/controls/ui_select/ui_select_theme';
import { dateToText } from '~/ravel_app/date_utils/date_format';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { navigatorOf } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { dateDialog } from './date_dialog';
import css from './ui_date_picker.module.css';
import { UiDatePickerTheme } from './ui_date_picker_theme';

type Props = ThemeKey & {
  control: FormControl<Date>;
  /** The earliest day that can be picked. */
  firstDate: Date;
  placeholder?: string;
};

const prompt = 'Выберите дату';
const lastDate = new Date(2050, 0, 1);

class DefaultDatePicker extends FormElement(State<Props>) {
  private dialog: Route<Date> | undefined;

  build(): ComponentChildren {
    const { placeholder = prompt } = this.props;
    const { value } = this.props.control;
    const theme = CascadeTheme.of(this, UiDatePickerTheme);
    const { padding, lineColor, focusLineColor, iconColor } = theme;
    const own = { padding, lineColor, focusLineColor, iconColor };
    const select = CascadeTheme.of(this, UiSelectTheme, own, this.hasError && 'error');
    return (
      <button
        {...fieldAttributes(this, 'ui_date_picker')}
        ref={this.nodeRef}
        class={css.field}
        style={{ ...UiSelectTheme.style(select), ...UiDatePickerTheme.style(theme) }}
        type="button"
        role="combobox"
        aria-haspopup="dialog"
        aria-expanded={this.dialog !== undefined}
        onClick={this.openDatePicker}
      >
        <span class={`${css.text} ${value ? selectCss.chosen : selectCss.empty}`}>
          {value ? dateToText.format(value) : placeholder}
        </span>
        <Icon class={selectCss.icon} name={theme.icon} size={theme.iconSize} />
      </button>
    );
  }

  override dispose(): void {
    this.dialog?.close();
    super.dispose();
  }

  private readonly openDatePicker = async (): Promise<void> => {
    const { firstDate } = this.props;
    const { value } = this.props.control;
    this.dialog = dateDialog(prompt, {
      bounds: { min: firstDate, max: lastDate },
      selected: value,
      displayedDate: new Date(Math.max(firstDate.getTime(), value?.getTime() ?? Date.now())),
      theme: CascadeTheme.of(this, UiDatePickerTheme),
    });
    const picked = navigatorOf(this).push(this.dialog);
    this.redraw();
    const date = await picked;
    this.dialog = undefined;
    this.redraw();
    if (date) this.props.control.setValue(date);
  };
}

export const UiDatePicker = replaceable('UiDatePicker', DefaultDatePicker);

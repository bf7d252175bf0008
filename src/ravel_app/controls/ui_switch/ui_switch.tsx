// A check box that looks like a switch.
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import css from './ui_switch.module.css';

export class UiSwitch extends UiCheckbox {
  protected override kind(): object {
    return { class: css.switch, role: 'switch' };
  }
}

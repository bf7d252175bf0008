// A checkbox that looks like a switch.
import { replaceable } from '~/ravel_app/app/replaceable';
import { DefaultCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import css from './ui_switch.module.css';
import { UiSwitchTheme } from './ui_switch_theme';

class DefaultSwitch extends DefaultCheckbox {
  protected override bindTheme(): Record<string, string> {
    return { ...super.bindTheme(), ...UiSwitchTheme.style(CascadeTheme.of(this, UiSwitchTheme)) };
  }

  protected override inputAttributes(): object {
    return { class: css.switch, role: 'switch' };
  }
}

export const UiSwitch = replaceable('UiSwitch', DefaultSwitch);

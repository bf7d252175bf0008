// Select: a field whose value is chosen from a list of texts.
import type { ComponentChildren } from 'preact';
import { replaceable } from '~/ravel_app/app/replaceable';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import css from './ui_select.module.css';
import { type SelectProps, UiSelectScaffold } from './ui_select_scaffold';
import { UiSelectTheme } from './ui_select_theme';

type Props = SelectProps & {
  /**
   * Returns the text of an item in the list. Also called with the form's value, for the text of the closed select. That
   * value can be undefined.
   */
  textResolver(itemOrValue: unknown): string;
  theme?: UiSelectTheme;
};

class DefaultSelect extends UiSelectScaffold {
  declare readonly props: Props;
  private marksSelected: boolean | undefined;

  protected bindTheme(): Record<string, string> {
    const theme = CascadeTheme.of(this, UiSelectTheme, this.props.theme, ...this.states);
    this.icon = theme.icon;
    this.marksSelected = theme.markSelected;
    return UiSelectTheme.style(theme);
  }

  protected activeBuilder(value: unknown): ComponentChildren {
    const look = (value ?? '') === '' ? css.empty : css.chosen;
    return <span class={`${css.text} ${look}`}>{this.props.textResolver(value)}</span>;
  }

  protected itemBuilder(item: unknown): ComponentChildren {
    return <span class={`${css.row} ${this.marksSelected ? css.marked : ''}`}>{this.props.textResolver(item)}</span>;
  }
}

export const UiSelect = replaceable('UiSelect', DefaultSelect);

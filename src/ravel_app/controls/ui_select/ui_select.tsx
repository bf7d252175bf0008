// A field whose value is chosen from a list of texts.
import { type ComponentChildren, createRef } from 'preact';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { fieldAttributes } from '~/ravel_app/controls/ui_label/field_attributes';
import { UiPopup } from '~/ravel_app/controls/ui_popup/ui_popup';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_select.module.css';
import { UiSelectTheme } from './ui_select_theme';

type Props = ThemeKey & {
  control: FormControl<unknown>;
  /** May come later than the value. */
  items: FormControl<readonly unknown[]>;
  /** What the form keeps of a chosen item; without it the `key` of one with `key` and `value`, else the item itself. */
  mapper?(item: unknown): unknown;
  /** The text of an item in the list, and of the form's value, or of none, in the closed select. */
  textResolver(itemOrValue: unknown): string;
  enabled?: boolean;
  theme?: UiSelectTheme;
};

export class UiSelect extends UnSubscriber(FormController(FormElement(State<Props>))) {
  readonly controller = this.props.control;
  private readonly popup = createRef<UiPopup>();

  override initState(): void {
    super.initState();
    this.subscriptions.add(this.props.items.addChangeHandler(() => this.redraw()));
  }

  build(): ComponentChildren {
    const { textResolver, enabled = true } = this.props;
    const { value } = this.controller;
    const theme = CascadeTheme.of(
      this,
      UiSelectTheme,
      this.props.theme,
      !enabled && 'readOnly',
      this.hasError && 'error',
    );
    return (
      <div ref={this.nodeRef} style={UiSelectTheme.style(theme)}>
        <UiPopup ref={this.popup} rows={this.rows}>
          {(open) => (
            <button
              {...fieldAttributes(this, 'ui_select')}
              class={`${css.select} ${(value ?? '') === '' ? css.empty : ''}`}
              type="button"
              role="combobox"
              aria-haspopup="listbox"
              aria-expanded={open}
              disabled={!enabled}
              onClick={() => this.popup.current?.toggle()}
            >
              <span class={css.text}>{textResolver(value)}</span>
              {enabled && <Icon class={css.icon} name="arrow_down" size={20} />}
            </button>
          )}
        </UiPopup>
      </div>
    );
  }

  private readonly rows = () => {
    const { items, mapper = keyOf, textResolver } = this.props;
    return (items.value ?? []).map((item) => {
      const value = mapper(item);
      return {
        content: textResolver(item),
        selected: value === this.controller.value,
        choose: () => this.controller.setValue(value),
      };
    });
  };
}

function keyOf(item: unknown): unknown {
  return typeof item === 'object' && item && 'key' in item && 'value' in item ? item.key : item;
}

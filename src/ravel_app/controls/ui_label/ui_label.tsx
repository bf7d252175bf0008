// Label of a form field, or a hint that explains the field.
import type { ComponentChildren } from 'preact';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { fieldId, hintId } from './field_attributes';
import css from './ui_label.module.css';
import { UiLabelTheme } from './ui_label_theme';

type Props = ThemeKey & {
  text: string;
  /** Name of the labelled control. A tap on the label acts like a tap on the control. */
  forKey?: string;
  /** Name of the control that this text explains. Screen readers read the text after the control's label. */
  describes?: string;
  /** Called when the customer taps the label. If set, the tap doesn't activate the control. */
  onTap?(): void;
  theme?: UiLabelTheme;
};

export class UiLabel extends State<Props> {
  build(): ComponentChildren {
    const { text, forKey, describes, onTap } = this.props;
    const style = UiLabelTheme.style(CascadeTheme.of(this, UiLabelTheme, this.props.theme));
    const look = { class: css.label, style, id: describes && hintId(this, describes) };
    if (onTap) {
      return (
        <button type="button" {...look} onClick={onTap}>
          {text}
        </button>
      );
    }
    if (!forKey) return <span {...look}>{text}</span>;
    return (
      <label {...look} for={fieldId(this, forKey)}>
        {text}
      </label>
    );
  }
}

// The blocks of document pages: a value, an input with its label and errors, any other element, a title, or a
// collapsible group.
import { type ComponentChildren, isValidElement, toChildArray } from 'preact';
import { Config } from '~/ravel_app/config/config';
import { CollapseWidget } from '~/ravel_app/controls/collapse/collapse_widget';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { UiLabel } from '~/ravel_app/controls/ui_label/ui_label';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import type { CompleteOf } from '~/ravel_app/themes/define_theme';
import { State } from '~/toolkit/state';
import css from './doc_scaffold.module.css';
import { InputTheme, TitleTheme, ViewTheme, WidgetBlockTheme } from './doc_scaffold_themes';

type Colspan = {
  /** How many columns the block takes. If the page has fewer columns, the block takes all of them. */
  columnSpan?: number;
};

type ViewBlockProps = ThemeKey &
  Colspan & {
    label: string;
    /** If the value is null or undefined, a placeholder is shown. */
    value?: string | number | null;
    /** A missing amount is shown as 0. */
    type?: 'text' | 'amount';
    currency?: string;
    /** Keeps the block visible while the other blocks scroll. This only works on pages with one column. */
    pinned?: boolean;
    /** Shown instead of the value. */
    children?: ComponentChildren;
  };

export class ViewBlock extends State<ViewBlockProps> {
  build(): ComponentChildren {
    const { label, columnSpan, pinned, children } = this.props;
    const theme = CascadeTheme.of(this, ViewTheme);
    return (
      <div
        class={`${css.view} ${pinned ? css.pinned : ''}`}
        style={{ ...ViewTheme.style(theme), ...theme.decoration, ...spanning(columnSpan) }}
      >
        <div class={css.label}>{label}</div>
        <div class={css.value}>{children ?? this.value(theme.placeholder)}</div>
      </div>
    );
  }

  private value(placeholder: string): ComponentChildren {
    const { value, type, currency } = this.props;
    const amount = Number(value ?? 0);
    if (type === 'amount' && !Number.isNaN(amount)) {
      return <UiAmount amount={amount} currency={currency} theme={{ fontSize: null, fontWeight: null }} />;
    }
    return value ?? Injector.find(Config)?.get('ovant.petition.view.null.placeholder') ?? placeholder;
  }
}

/**
 * The block shows the errors of the field `name`. Without `name`, the block uses the name of its first child. If this
 * child has no name, the block shows the errors of the whole page, and those of fields without a block.
 */
type FieldProps = ThemeKey & Colspan & { showErrors?: boolean; children: ComponentChildren };

type InputBlockProps = FieldProps & {
  label?: string;
  /** Replaces the themes of the page and the application instead of being merged with them. */
  theme?: InputTheme;
  /** Shown next to the label. */
  tooltip?: ComponentChildren;
  /** Shown below the control. */
  below?: ComponentChildren;
};

export class InputBlock extends State<InputBlockProps> {
  build(): ComponentChildren {
    const { label, tooltip, below, columnSpan, showErrors = true, children } = this.props;
    const field = fieldOf(this.props);
    const theme = this.theme(field);
    return (
      <div class={css.input} style={{ ...InputTheme.style(theme), ...spanning(columnSpan) }}>
        {label && (
          <div class={`${css.labelRow} ${theme.expandLabel ? css.expanded : ''}`}>
            <UiLabel text={label} forKey={field} theme={theme.labelTheme} />
            {tooltip}
          </div>
        )}
        {children}
        {below}
        {showErrors && <UiErrors forKey={field} theme={theme.errorsTheme} />}
      </div>
    );
  }

  private theme(field: string | undefined): CompleteOf<typeof InputTheme> {
    const { variant = field, theme } = this.props;
    const initial = InputTheme.getDefault();
    return theme ? InputTheme.merge(theme, initial) : (CascadeTheme.ofKey(this, InputTheme, variant) ?? initial);
  }
}

type WidgetBlockProps = FieldProps & {
  /** Adds the same space above the block as other blocks have. */
  rowSpacing?: boolean;
  /** Leaves no space for errors while there are none. Works only if the application has a `UiErrorsTheme`. */
  collapseEmptyErrors?: boolean;
};

export class WidgetBlock extends State<WidgetBlockProps> {
  build(): ComponentChildren {
    const { columnSpan = 1, rowSpacing, collapseEmptyErrors, showErrors = true, children } = this.props;
    const { padding } = CascadeTheme.of(this, WidgetBlockTheme);
    return (
      <div class={rowSpacing ? '' : css.tight} style={{ padding, '--span': columnSpan, ...spanning(columnSpan) }}>
        {children}
        {showErrors && <UiErrors forKey={fieldOf(this.props)} theme={{ hideEmpty: collapseEmptyErrors }} />}
      </div>
    );
  }
}

function fieldOf({ name, children }: FieldProps): string | undefined {
  const [control] = toChildArray(children);
  return name ?? (isValidElement(control) ? (control.props as ThemeKey).name : undefined);
}

/** A heading with a row of its own. */
export class Title extends State<{ children: ComponentChildren }> {
  build(): ComponentChildren {
    return (
      <h2 class={css.title} style={TitleTheme.style(CascadeTheme.of(this, TitleTheme))}>
        {this.props.children}
      </h2>
    );
  }
}

type CollapsedBlockProps = Colspan & {
  header: ComponentChildren;
  /** Whether the group is open. */
  control: FormControl<boolean>;
  /** Blocks, which are laid out in the page's columns. */
  children: ComponentChildren;
};

export function CollapsedBlock({ header, control, columnSpan = 2, children }: CollapsedBlockProps) {
  return (
    <div style={spanning(columnSpan)}>
      {header}
      <CollapseWidget expanded={control}>
        <div class={css.blocks}>{children}</div>
      </CollapseWidget>
    </div>
  );
}

const spanning = (columns = 1) => ({ gridColumn: `span min(${columns}, var(--columns))` });

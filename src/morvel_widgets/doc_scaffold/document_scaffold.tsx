// The body of document pages: blocks in a grid, which scrolls, and buttons that stay below it.
import { type ComponentChildren, toChildArray } from 'preact';
import { UiButtons } from '~/ravel_app/controls/ui_button/ui_buttons';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { ScrollArea } from '~/toolkit/scroll_area';
import { nearest, State } from '~/toolkit/state';
import css from './doc_scaffold.module.css';
import { FormDocumentScaffoldTheme } from './doc_scaffold_themes';

type Props = {
  /** Stays above the blocks. */
  header?: ComponentChildren;
  buttons?: ComponentChildren;
  theme?: FormDocumentScaffoldTheme;
  /** The blocks, each a child of its own: see blocks.tsx. Other elements take one column. */
  children?: ComponentChildren;
};

export class FormDocumentScaffold extends State<Props> {
  build(): ComponentChildren {
    const { header, buttons, children } = this.props;
    const theme = CascadeTheme.of(this, FormDocumentScaffoldTheme, this.props.theme);
    const blocks = <div class={css.blocks}>{children}</div>;
    // Within another one it scrolls with that.
    const nested = nearest(this, FormDocumentScaffold) !== undefined;
    return (
      <div class={css.scaffold} style={FormDocumentScaffoldTheme.style(theme)}>
        {header && <header class={css.header}>{header}</header>}
        {nested ? <div class={css.content}>{blocks}</div> : <ScrollArea class={css.content}>{blocks}</ScrollArea>}
        {toChildArray(buttons).length > 0 && (
          <div class={css.buttons}>
            <UiButtons>{buttons}</UiButtons>
          </div>
        )}
      </div>
    );
  }
}

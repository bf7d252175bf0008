// The frame of the application's plain dialogs. Route tables call it "dialogLayout".
import type { ComponentChildren } from 'preact';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import css from './dialog_layout.module.css';
import { DialogLayoutTheme } from './dialog_layout_theme';
import { Frame } from './frame';

type Props = ThemeKey & {
  /** Defaults to the page's title. */
  title?: string;
  children?: ComponentChildren;
};

export class SimpleDialog extends Frame(State<Props>) {
  build(): ComponentChildren {
    const { title = this.routerLayout?.title, children } = this.props;
    return (
      <div
        ref={(dialog) => this.nameDialog(dialog)}
        class={css.simple}
        style={DialogLayoutTheme.style(CascadeTheme.of(this, DialogLayoutTheme))}
      >
        <ScrollArea class={css.body}>
          <div class={css.padded}>
            {title && <h1 class={css.title}>{title}</h1>}
            {children}
          </div>
        </ScrollArea>
      </div>
    );
  }
}

export const dialogLayout = (page: ComponentChildren) => <SimpleDialog>{page}</SimpleDialog>;

// The frame of sheets. A sheet is as high as its content, up to a maximum height. Content that is higher scrolls below
// the title.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { routeOf } from '~/toolkit/route_view';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import { Frame } from './frame';
import css from './layout_bottom_sheet.module.css';
import { LayoutBottomSheetTheme } from './layout_bottom_sheet_theme';

type Props = ThemeKey & {
  /** The maximum height in percent of the screen, not counting the keyboard. */
  heightPercent?: number;
  /** Shown as the title until the page in the sheet sets one. */
  titleContainer?: ComponentChildren;
  theme?: LayoutBottomSheetTheme;
  children?: ComponentChildren;
};

export class LayoutBottomSheet extends Frame(State<Props>) {
  build(): ComponentChildren {
    const { heightPercent = 80, titleContainer, children } = this.props;
    const theme = CascadeTheme.of(this, LayoutBottomSheetTheme, this.props.theme);
    const title = this.routerLayout?.title || titleContainer;
    return (
      <div
        ref={(sheet) => this.nameDialog(sheet)}
        class={`${css.sheet} ${theme.withCloseButton ? css.withBar : ''}`}
        style={{ ...LayoutBottomSheetTheme.style(theme), '--height': `${heightPercent}vh` }}
      >
        <header class={`${css.header} ${title ? css.titled : ''}`}>
          {theme.withCloseButton && (
            <div class={css.bar}>
              <button class={css.close} type="button" aria-label="Закрыть" onClick={() => routeOf(this)?.close()}>
                <Icon name="close" size={22} />
              </button>
            </div>
          )}
          {title && <h1 class={css.title}>{title}</h1>}
        </header>
        <ScrollArea class={css.content}>{children}</ScrollArea>
      </div>
    );
  }
}

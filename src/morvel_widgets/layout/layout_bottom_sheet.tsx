// The frame of pages that open in a sheet: as high as its content, which scrolls when it is too high.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { routeOf } from '~/toolkit/route_view';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import { Frame } from './frame';
import css from './layout_bottom_sheet.module.css';
import { LayoutBottomSheetTheme } from './layout_bottom_sheet_theme';

type Props = ThemeKey & { theme?: LayoutBottomSheetTheme; children?: ComponentChildren };

export class LayoutBottomSheet extends Frame(State<Props>) {
  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, LayoutBottomSheetTheme, this.props.theme);
    const title = this.host?.title;
    return (
      <div class={css.sheet} style={LayoutBottomSheetTheme.style(theme)}>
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
        <ScrollArea class={css.content}>{this.props.children}</ScrollArea>
      </div>
    );
  }
}

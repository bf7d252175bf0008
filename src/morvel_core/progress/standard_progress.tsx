// The turning picture shown while the customer waits for the server.
import type { ComponentChildren } from 'preact';
import { replaceable } from '~/ravel_app/app/replaceable';
import { Ring } from '~/ravel_app/controls/spinner/ring';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';
import { State } from '~/toolkit/state';
import css from './standard_progress.module.css';

export const ProgressTheme = defineTheme('ProgressTheme', {
  width: px(60),
  height: px(60),
  /** The address of a picture that turns in place of the ring. */
  image: data<string>(),
  /** The time of one turn. */
  durationMs: data(1000),
});
export type ProgressTheme = SettingsOf<typeof ProgressTheme>;

/** Stands in the middle of the room that it is given, and is smaller where there is little. */
class OwnProgress extends State<{ theme?: ProgressTheme | undefined }> {
  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, ProgressTheme, this.props.theme);
    const style = { ...ProgressTheme.style(theme), '--turn': `${theme.durationMs}ms` };
    return (
      <div class={css.progress} style={style} role="progressbar" aria-label="Загрузка">
        {theme.image ? <img class={css.picture} src={theme.image} alt="" /> : <Ring class={css.picture} />}
      </div>
    );
  }
}

export const StandardProgress = replaceable('StandardProgress', OwnProgress);

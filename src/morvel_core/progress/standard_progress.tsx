// The spinner that is shown while the customer waits for the server.
import type { ComponentChildren } from 'preact';
import { replaceable } from '~/ravel_app/app/replaceable';
import { SpinnerIcon } from '~/ravel_app/controls/spinner/spinner_icon';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';
import { State } from '~/toolkit/state';
import css from './standard_progress.module.css';

export const ProgressTheme = defineTheme('ProgressTheme', {
  width: px(60),
  height: px(60),
  /** Address of an image that rotates in place of the default ring. */
  image: data<string>(),
  /** Duration of one rotation. */
  durationMs: data(1000),
});
export type ProgressTheme = SettingsOf<typeof ProgressTheme>;

/** Centred in its container, and smaller than the theme's size if the container is small. */
class DefaultProgress extends State<{ theme?: ProgressTheme | undefined }> {
  build(): ComponentChildren {
    const theme = CascadeTheme.of(this, ProgressTheme, this.props.theme);
    const style = { ...ProgressTheme.style(theme), '--turn': `${theme.durationMs}ms` };
    return (
      <div class={css.progress} style={style} role="progressbar" aria-label="Загрузка">
        {theme.image ? <img class={css.picture} src={theme.image} alt="" /> : <SpinnerIcon class={css.picture} />}
      </div>
    );
  }
}

export const StandardProgress = replaceable('StandardProgress', DefaultProgress);

// The turning picture shown while the customer waits for the server.
import { Ring } from '~/ravel_app/controls/spinner/ring';
import css from './standard_progress.module.css';

/** Stands in the middle of the room that it is given, and is smaller where there is little. */
export function StandardProgress() {
  return (
    <div class={css.progress} role="progressbar" aria-label="Загрузка">
      <Ring class={css.picture} />
    </div>
  );
}

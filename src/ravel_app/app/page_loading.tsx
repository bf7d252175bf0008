// Loading indicator that covers a page while the next page is loading.
import { SpinnerIcon } from '~/ravel_app/controls/spinner/spinner_icon';
import css from './page_loading.module.css';

export const PageLoading = () => (
  <div class={css.wait} role="progressbar" aria-label="Загрузка">
    <SpinnerIcon />
  </div>
);

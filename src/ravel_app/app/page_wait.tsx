// Loading indicator that covers a page while the next page is loading.
import { Ring } from '~/ravel_app/controls/spinner/ring';
import css from './page_wait.module.css';

export const PageWait = () => (
  <div class={css.wait} role="progressbar" aria-label="Загрузка">
    <Ring />
  </div>
);

// Stands in place of a page that could not be drawn.
import type { ComponentChildren } from 'preact';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';
import css from './page_failure.module.css';

export class PageFailure extends State {
  build(): ComponentChildren {
    return (
      <div class={css.failure} role="alert">
        <p>Произошла ошибка</p>
        <button type="button" onClick={() => navigatorOf(this).maybePop()}>
          Закрыть
        </button>
      </div>
    );
  }
}

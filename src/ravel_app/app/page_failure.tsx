// Stands in place of a page that could not be drawn.
import type { ComponentChildren } from 'preact';
import { Platform } from '~/host/platform';
import { Injector } from '~/ravel_app/injector/injector';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';
import css from './page_failure.module.css';

export class PageFailure extends State {
  build(): ComponentChildren {
    return (
      <div class={css.failure} role="alert">
        <p>Произошла ошибка</p>
        <button type="button" onClick={() => this.leave()}>
          Закрыть
        </button>
      </div>
    );
  }

  /** From the only page the way back leads to the host. */
  private async leave(): Promise<void> {
    if (!(await navigatorOf(this).maybePop())) Injector.get(Platform).closeScreen();
  }
}

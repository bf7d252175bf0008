// Shown instead of a page that has thrown an error while it was rendered.
import type { ComponentChildren } from 'preact';
import { Device } from '~/host/device';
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

  /** Goes back one page, or returns to the host if there is no other page. */
  private async leave(): Promise<void> {
    if (!(await navigatorOf(this).maybePop())) Injector.get(Device).closeScreen();
  }
}

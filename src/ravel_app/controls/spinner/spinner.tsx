// What a page shows in place of content that is still loading.
import type { ComponentChildren } from 'preact';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import { Ring } from './ring';
import css from './spinner.module.css';

export class Spinner extends L10n(State) {
  build(): ComponentChildren {
    return (
      <div class={css.spinner} role="status">
        <Ring />
        {this.l10n('login.loading')}
      </div>
    );
  }
}

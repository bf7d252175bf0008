// What pages do when data can't be had: they say so where it should stand, and let the customer ask for it again.
import type { ComponentChildren } from 'preact';
import { catchError, defaultIfEmpty, EMPTY, type Observable } from 'rxjs';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import css from './paged_list.module.css';

/** Gives nothing in place of a failure, and when a request ends without a value. */
export function orNothing<T>(request: Observable<T>): Observable<T | undefined> {
  return request.pipe(
    catchError((error) => {
      console.warn(`${error}`);
      return EMPTY;
    }),
    defaultIfEmpty(undefined),
  );
}

export class LoadFailure extends L10n(State<{ onRetry(): void }>) {
  build(): ComponentChildren {
    return (
      <div class={css.failure}>
        <p role="alert">{this.l10n('unmappedError')}</p>
        <UiButton variant="light" onPressed={this.props.onRetry}>
          {this.l10n('productSelect.update')}
        </UiButton>
      </div>
    );
  }
}

// Suggestions for what is typed into a text input.

import { type ComponentChildren, createRef } from 'preact';
import { catchError, EMPTY, filter, map, merge, type Observable, of, Subject, switchMap, timer } from 'rxjs';
import { UiPopup } from '~/ravel_app/controls/ui_popup/ui_popup';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { logFailure } from '~/toolkit/log_failure';
import { State } from '~/toolkit/state';

type Props<T> = {
  /** That of the input inside. */
  control: FormControl<string>;
  search(text: string): Observable<readonly T[]>;
  suggestionBuilder(suggestion: T): ComponentChildren;
  /** Takes the suggestion that the customer chose, or the only one there is. It may write the control. */
  onSelected(suggestion: T): void;
  children: ComponentChildren;
};

const pause = 650;
const leastLength = 2;

/** Searches for the text when the input gets the focus, and then for what is typed, after a pause. */
export class UiAutocomplete<T> extends State<Props<T>> {
  private readonly popup = createRef<UiPopup>();
  private suggestions: readonly T[] = [];
  private focused = false;
  private readonly focusing = new Subject<void>();
  private searched: string | undefined;
  /** The only suggestion was taken. Taking it again would undo what the customer then changes. */
  private taken = false;
  private readonly lists = merge(
    this.focusing.pipe(map(() => this.search(0))),
    this.props.control.valueChanges.pipe(
      filter(() => this.focused),
      map(() => this.searchTyped()),
    ),
  )
    .pipe(switchMap((list) => list))
    .subscribe((list) => this.show(list));

  override dispose(): void {
    this.lists.unsubscribe();
    super.dispose();
  }

  build(): ComponentChildren {
    return (
      <div onFocusIn={this.onFocusIn} onFocusOut={this.onFocusOut}>
        <UiPopup ref={this.popup} rows={this.rows}>
          {() => this.props.children}
        </UiPopup>
      </div>
    );
  }

  private readonly onFocusIn = (): void => {
    if (!this.focused) this.focusing.next();
    this.focused = true;
  };

  /** When the customer looks at another application the input stays the active element. */
  private readonly onFocusOut = ({ target }: FocusEvent): void => {
    this.focused = document.activeElement === target;
  };

  private readonly rows = () =>
    this.suggestions.map((suggestion) => ({
      content: this.props.suggestionBuilder(suggestion),
      choose: () => this.choose(suggestion),
    }));

  private searchTyped(): Observable<readonly T[]> {
    const { value = '' } = this.props.control;
    if (value.length < leastLength) return of([]);
    if (value === this.searched) return EMPTY;
    // Another text of the same length was picked or corrected, not typed on.
    if (value.length !== this.searched?.length) return this.search(pause);
    this.taken = false;
    return this.search(0);
  }

  private search(delay: number): Observable<readonly T[]> {
    const { control, search } = this.props;
    return timer(delay).pipe(
      switchMap(() => {
        this.searched = control.value ?? '';
        return search(this.searched);
      }),
      catchError((error) => {
        logFailure('ERROR', error);
        return EMPTY;
      }),
    );
  }

  private show(list: readonly T[]): void {
    const [only] = list;
    if (only !== undefined && list.length === 1) {
      if (!this.taken) this.choose(only);
      this.taken = true;
      return;
    }
    this.taken = false;
    if (list.length === 0 || !this.focused) {
      this.popup.current?.hide();
      return;
    }
    this.suggestions = list;
    this.redraw();
    this.popup.current?.show();
  }

  private choose(suggestion: T): void {
    this.props.onSelected(suggestion);
    this.searched = this.props.control.value;
  }
}

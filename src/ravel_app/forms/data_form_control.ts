// Form values that are fields of a document, and the list of all such values on a page.
import type { ComponentChildren } from 'preact';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { FormControl } from './form_control';

/** The controls of the page that is being created. */
let collected: DataFormControl<unknown>[] | undefined;

/**
 * A form value that is a field of a document. Unlike a plain `FormControl`, it doesn't emit values that were set before
 * the first subscription to `valueChanges`.
 */
export class DataFormControl<T> extends FormControl<T> {
  protected override bufferedValues = undefined;

  constructor(
    /** Name of the field in the document. */
    readonly key: string,
    /** The initial value. It is also used if a document doesn't have the field. */
    readonly defaultValue?: T,
  ) {
    super(defaultValue);
    collected?.push(this);
  }
}

/**
 * Collects every `DataFormControl` that the page creates before its first render is finished, even if the page doesn't
 * store the control in a property. Elements inside the page are created after that, so the page doesn't collect the
 * controls of a form that it contains.
 */
export const ControlCollect = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class ControlCollect extends Base {
    /** The collected controls, in the order in which they were created. */
    readonly formControls: readonly DataFormControl<unknown>[] = startCollecting();

    override wrap(content: ComponentChildren): ComponentChildren {
      if (collected === this.formControls) collected = undefined;
      return super.wrap(content);
    }
  }
  return ControlCollect;
});

function startCollecting(): DataFormControl<unknown>[] {
  collected = [];
  return collected;
}

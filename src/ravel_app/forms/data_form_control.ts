// Form values that are fields of a document, and how a page comes to know its own.
import type { ComponentChildren } from 'preact';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';
import { FormControl } from './form_control';

/** The controls of the page that is being made. */
let collected: DataFormControl<unknown>[] | undefined;

/** Its `valueChanges` give nothing that was set before somebody listened. */
export class DataFormControl<T> extends FormControl<T> {
  protected override unheard = undefined;

  constructor(
    /** The name of the document's field. */
    readonly key: string,
    /** The value at first, and when a document lacks the field. */
    readonly defaultValue?: T,
  ) {
    super(defaultValue);
    collected?.push(this);
  }
}

/**
 * Every `DataFormControl` that the page makes before its first draw is done belongs to it, kept in a field or not.
 * The elements on the page are made after that, so a form inside another has its own controls.
 */
export const ControlCollect = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class ControlCollect extends Base {
    /** In the order in which they were made. */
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

// Pages that show what is wrong with their form: on the failed controls, in their error blocks, and on the page's own.
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { ViewError } from '~/ravel_app/controls/element/view_error';
import { getErrorMessage } from '~/ravel_app/localization/error_message';
import { afterFrame } from '~/toolkit/after_frame';
import { type AbstractClass, type Mixed, mixin } from '~/toolkit/mixin';
import { ScrollArea } from '~/toolkit/scroll_area';
import { nearest, type State } from '~/toolkit/state';
import { FormError } from './form_error';

type Place = Mixed<typeof FormElement> | Mixed<typeof ViewError>;

/** Works on the controls that the page registers itself, else on those of the registry around it. */
export const FormErrors = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class FormErrors extends Base {
    /** What is wrong with the form now. */
    readonly errors: FormError[] = [];
    /** The errors that the page's own checks have found. */
    readonly #own = new WeakSet<FormError>();
    #cancelScroll = () => {};

    /** Checks the page's values and calls `reject` for each rule that they break. */
    validateForm(): void {}

    /** Shows what `validateForm` finds, in place of what was shown before. True when it finds nothing. */
    validate(): boolean {
      this.clearErrors();
      this.validateForm();
      this.showErrors();
      return this.errors.length === 0;
    }

    /** Adds an error without showing it. */
    reject(error: ConstructorParameters<typeof FormError>[0]): void {
      const found = new FormError(error);
      this.#own.add(found);
      this.errors.push(found);
    }

    /** Adds the errors of a failed operation, and shows them with those already there. */
    rejectArr(errors: Iterable<FormError>): void {
      this.errors.push(...errors);
      this.showErrors();
    }

    /** Those of all fields and of the page, or of one field alone. */
    clearErrors(name?: string): void {
      this.errors.splice(0, Number.POSITIVE_INFINITY, ...this.errors.filter(({ field }) => name && field !== name));
      this.clearElementErrors(name);
    }

    clearElementErrors(name?: string): void {
      const { controls, blocks } = placesOf(this);
      for (const control of controls) if (!name || control.props.name === name) control.hasError = false;
      for (const block of blocks) if (!name || block.forKey === name) block.errors = [];
    }

    /**
     * Marks the control of each failed field and puts the text in the field's block: the last one, if there are more.
     * Texts without a block go to the general one. The topmost failed field that has a block is scrolled to.
     */
    showErrors(): void {
      const { controls, blocks } = placesOf(this);
      const general: string[] = [];
      const failed: Place[] = [];
      for (const error of this.errors) {
        const field = fieldOf(error.field);
        // Options of one choice share the name.
        const named = field ? controls.filter(({ props }) => props.name === field) : [];
        const block = field ? blocks.find(({ forKey }) => forKey === field) : undefined;
        for (const control of named) control.hasError = true;
        const shown = { ...error, isOwn: this.#own.has(error) };
        if (block) block.errors = [getErrorMessage(this, shown)];
        else general.push(getErrorMessage(this, { ...shown, field: 'common', missingInput: field }));
        const place = named[0] ?? block;
        if (block && place?.node) failed.push(place);
      }
      const generalBlock = blocks.find(({ forKey }) => !fieldOf(forKey));
      if (generalBlock) generalBlock.errors = general;
      const [topmost] = failed.sort((a, b) => topOf(a) - topOf(b));
      this.#cancelScroll();
      if (topmost) this.#cancelScroll = afterFrame(() => scrollTo(topmost));
    }

    override dispose(): void {
      this.#cancelScroll();
      super.dispose();
    }
  }
  return FormErrors;
});

function placesOf(page: State) {
  const registry = page instanceof ElementsRef ? page : nearest(page, ElementsRef);
  return {
    controls: registry?.findElementsRef(FormElement) ?? [],
    blocks: registry?.findElementsRef(ViewError) ?? [],
  };
}

/** What concerns the page as a whole has no field, or the field "common". */
function fieldOf(name: string | undefined): string | undefined {
  return name === 'common' ? undefined : name || undefined;
}

/** Where the field begins: with its label, if it has one. */
function topOf({ node }: Place): number {
  const [label = node] = node?.querySelector<HTMLInputElement>('input, textarea, button')?.labels ?? [];
  return label?.getBoundingClientRect().top ?? 0;
}

/** On a low screen the fields' scroll area lies in a second one: both have to scroll. */
function scrollTo(place: Place): void {
  if (!place.mounted) return;
  for (let area = nearest(place, ScrollArea); area; area = nearest(area, ScrollArea)) {
    area.jumpTo(area.offset + topOf(place) - area.top);
  }
}

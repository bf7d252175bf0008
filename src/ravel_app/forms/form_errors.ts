// Shows the errors of a form at its fields and in the page's general error block.
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { ViewError } from '~/ravel_app/controls/element/view_error';
import { getErrorMessage } from '~/ravel_app/localization/error_message';
import { afterFrame } from '~/toolkit/after_frame';
import { type AbstractClass, type Mixed, mixin } from '~/toolkit/mixin';
import { ScrollArea } from '~/toolkit/scroll_area';
import { nearest, type State } from '~/toolkit/state';
import { FormError } from './form_error';

type FieldElement = Mixed<typeof FormElement> | Mixed<typeof ViewError>;

/**
 * Shows errors in the controls that are registered in the page's `ElementsRef`. If the page doesn't have that mixin,
 * the nearest `ElementsRef` around the page is used.
 */
export const FormErrors = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class FormErrors extends Base {
    /** The current errors of the form. */
    readonly errors: FormError[] = [];
    /** The errors that the page has found itself and added with `reject`. */
    readonly #foundByPage = new WeakSet<FormError>();
    #cancelScroll = () => {};

    /** Override this to check the values on the page. Call `reject` for each error. */
    validateForm(): void {}

    /**
     * Checks the form with `validateForm` and shows the errors, which replace all earlier ones. Returns true if the
     * form has no errors.
     */
    validate(): boolean {
      this.clearErrors();
      this.validateForm();
      this.showErrors();
      return this.errors.length === 0;
    }

    /** Adds an error without showing it. */
    reject(error: ConstructorParameters<typeof FormError>[0]): void {
      const formError = new FormError(error);
      this.#foundByPage.add(formError);
      this.errors.push(formError);
    }

    /** Adds the errors of a failed operation and shows all errors. */
    rejectArr(errors: Iterable<FormError>): void {
      this.errors.push(...errors);
      this.showErrors();
    }

    /** Removes the errors of one field or, without a name, all errors. */
    clearErrors(name?: string): void {
      this.errors.splice(0, Number.POSITIVE_INFINITY, ...this.errors.filter(({ field }) => name && field !== name));
      this.clearElementErrors(name);
    }

    clearElementErrors(name?: string): void {
      const { controls, blocks } = elementsOf(this);
      for (const control of controls) if (!name || control.props.name === name) control.hasError = false;
      for (const block of blocks) if (!name || block.forKey === name) block.errors = [];
    }

    /**
     * Marks the controls of all fields with errors, and shows the texts in the error blocks of these fields. Such a
     * block shows only the last error of its field. The general block shows all other errors: those of the whole page
     * and those of fields without an error block. Then scrolls to the topmost field that has an error and an error
     * block.
     */
    showErrors(): void {
      const { controls, blocks } = elementsOf(this);
      const general: string[] = [];
      const invalidFields: FieldElement[] = [];
      for (const error of this.errors) {
        const field = fieldOf(error.field);
        // Several controls can have the same name, such as the options of one choice.
        const named = field ? controls.filter(({ props }) => props.name === field) : [];
        const block = field ? blocks.find(({ forKey }) => forKey === field) : undefined;
        for (const control of named) control.hasError = true;
        const shown = { ...error, foundByPage: this.#foundByPage.has(error) };
        if (block) block.errors = [getErrorMessage(this, shown)];
        else general.push(getErrorMessage(this, { ...shown, field: 'common', missingInput: field }));
        const element = named[0] ?? block;
        if (block && element?.node) invalidFields.push(element);
      }
      const generalBlock = blocks.find(({ forKey }) => !fieldOf(forKey));
      if (generalBlock) generalBlock.errors = general;
      const [topmost] = invalidFields.sort((a, b) => topOf(a) - topOf(b));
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

function elementsOf(page: State) {
  const registry = page instanceof ElementsRef ? page : nearest(page, ElementsRef);
  return {
    controls: registry?.findElementsRef(FormElement) ?? [],
    blocks: registry?.findElementsRef(ViewError) ?? [],
  };
}

/**
 * Returns the error's field. Returns undefined if the field is missing or "common", because the error concerns the
 * whole page then.
 */
function fieldOf(name: string | undefined): string | undefined {
  return name === 'common' ? undefined : name || undefined;
}

/** Returns the position of the field's top edge or, if the field has a label, of the label's top edge. */
function topOf({ node }: FieldElement): number {
  const [label = node] = node?.querySelector<HTMLInputElement>('input, textarea, button')?.labels ?? [];
  return label?.getBoundingClientRect().top ?? 0;
}

/**
 * Scrolls to the field. On a small screen, the whole page scrolls too, so all scroll areas around the field must
 * scroll.
 */
function scrollTo(element: FieldElement): void {
  if (!element.mounted) return;
  for (let area = nearest(element, ScrollArea); area; area = nearest(area, ScrollArea)) {
    area.jumpTo(area.offset + topOf(element) - area.top);
  }
}

// Mixins for the parts of a document's page that take part in saving the document. The page finds these parts
// automatically.
import type { Observable } from 'rxjs';
import type { JsonObject } from '~/host/json';
import { ElementRef } from '~/ravel_app/controls/element/elements_ref';
import type { Dictionary } from '~/toolkit/dictionary';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

/**
 * A part of the page with fields of its own. The part must also be an `ElementsRef`, so that its controls register with
 * the part and not with the page. Otherwise the page would clear the errors of these controls right after `validate`.
 */
export const PetitionPart = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class PetitionPart extends ElementRef(Base) {
    /**
     * Shows the errors of this part's fields and returns whether there are none. Isn't called if an earlier part of the
     * page has errors.
     */
    abstract validate(): boolean;
    abstract deserializeFields(fields: Dictionary): void;
    /**
     * Returns the values to save from this part, by field name. They override the page's own fields of the same names.
     */
    abstract serializeFields(): JsonObject;
  }
  return PetitionPart;
});

/**
 * A part of the page that must finish something before the document is saved, such as the upload of files. A page can
 * have only one such part.
 */
export const ReleaseWidget = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class ReleaseWidget extends ElementRef(Base) {
    /**
     * Called before the document is saved, for example to upload files. The document is saved once this emits a value.
     */
    abstract release(): Observable<unknown>;
  }
  return ReleaseWidget;
});

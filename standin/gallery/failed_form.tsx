// Shows controls as they look after a form's check has failed.
import type { ComponentChildren } from 'preact';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { FormElement } from '~/ravel_app/controls/element/form_element';
import { ViewError } from '~/ravel_app/controls/element/view_error';
import { afterFrame } from '~/toolkit/after_frame';
import { State } from '~/toolkit/state';

export class FailedForm extends ElementsRef(State<{ text: string; children?: ComponentChildren }>) {
  private readonly cancel = afterFrame(() => {
    for (const control of this.findElementsRef(FormElement)) control.hasError = true;
    for (const block of this.findElementsRef(ViewError)) block.errors = [this.props.text];
  });

  override dispose(): void {
    this.cancel();
    super.dispose();
  }

  build(): ComponentChildren {
    return this.props.children;
  }
}

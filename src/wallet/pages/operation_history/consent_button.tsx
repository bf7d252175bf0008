// A button that is disabled until the customer ticks a checkbox.
import type { ComponentChildren } from 'preact';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { State } from '~/toolkit/state';

type Props = {
  /** The checkbox's control. */
  agreement: FormControl<boolean>;
  progress?: FormControl<boolean>;
  onPressed(): void;
  children: ComponentChildren;
};

export class ConsentButton extends State<Props> {
  build(): ComponentChildren {
    const { agreement, progress, onPressed, children } = this.props;
    const look = agreement.value ? { variant: 'accept', onPressed } : { variant: 'light_readOnly' };
    return (
      <UiButton {...look} {...(progress && { loading: progress })}>
        {children}
      </UiButton>
    );
  }
}

// A form on which the customer agrees to an operation before starting it.
import type { ComponentChildren } from 'preact';
import { Title, WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { PetitionButtonSpacing } from './button_spacing';
import { WalletPetitionTheme } from './wallet_petition_theme';

type Props = {
  /** The form's heading. Leave it out if it would repeat the page's title. */
  title?: string;
  /** What the customer agrees to. Each block must be a direct child. */
  children: ComponentChildren;
  consent: FormControl<boolean>;
  /**
   * The name of the checkbox. The page must itself check that the box is ticked, and report the error under this name.
   */
  name: string;
  /** Shown next to the checkbox. */
  label: ComponentChildren;
  accept: string;
  /** The theme variant of the accept button. */
  acceptVariant?: string | undefined;
  /** Called when the customer taps the accept button. If undefined, the button is disabled. */
  onAccept: (() => void) | undefined;
  busy: FormControl<boolean>;
  /** The text of the button that closes the page. If undefined, there is no such button. */
  cancel?: string | undefined;
};

export class AgreementForm extends State<Props> {
  build(): ComponentChildren {
    const { title, children, consent, name, label, accept, acceptVariant = '', onAccept, busy, cancel } = this.props;
    const buttons = (
      <>
        <UiErrors theme={{ hideEmpty: true }} />
        <UiButton variant={acceptVariant} loading={busy} onPressed={onAccept}>
          {accept}
        </UiButton>
        {cancel && (
          <UiButton variant="light" onPressed={() => routeOf(this)?.close()}>
            {cancel}
          </UiButton>
        )}
      </>
    );
    const { titleStyle } = CascadeTheme.of(this, WalletPetitionTheme);
    return (
      <PetitionButtonSpacing>
        <FormDocumentScaffold buttons={buttons}>
          {title && (
            <Title>
              <span style={titleStyle}>{title}</span>
            </Title>
          )}
          {children}
          <WidgetBlock name={name} rowSpacing>
            <UiCheckbox name={name} control={consent}>
              {label}
            </UiCheckbox>
          </WidgetBlock>
        </FormDocumentScaffold>
      </PetitionButtonSpacing>
    );
  }
}

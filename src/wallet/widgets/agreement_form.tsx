// The form of a page on which the customer agrees to something before it is done.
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
  /** Unless it says the same as the page's. */
  title?: string;
  /** What the customer agrees to: each block a child of its own. */
  children: ComponentChildren;
  consent: FormControl<boolean>;
  /** The field that the page's checks name when the box isn't ticked. */
  name: string;
  /** Stands beside the box. */
  label: ComponentChildren;
  accept: string;
  /** The look of its button. */
  acceptVariant?: string | undefined;
  /** Without it the button is disabled. */
  onAccept: (() => void) | undefined;
  busy: FormControl<boolean>;
  /** The button that closes the page, if it has one. */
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

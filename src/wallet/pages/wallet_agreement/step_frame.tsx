// The frame of each step on the way to a wallet: what the customer reads, and the button that leads on.
import type { ComponentChildren } from 'preact';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { FormScaffold } from '~/ravel_app/forms/form_scaffold';
import { FormScaffoldTheme } from '~/ravel_app/forms/form_scaffold_theme';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { CbrPmAgreementTheme } from './agreement_theme';
import css from './step_frame.module.css';

/** Of the forms on the way to a wallet, where they stand on cards. */
const loginEsiaTheme = [FormScaffoldTheme.with({ padding: '10px', elementPadding: '0 2px', spacing: 6 })];

type Props = { button?: ComponentChildren; children: ComponentChildren };

export class StepFrame extends State<Props> {
  build(): ComponentChildren {
    const { button, children } = this.props;
    const theme = CascadeTheme.of(this, CbrPmAgreementTheme);
    const content = (
      <div class={css.step} style={CbrPmAgreementTheme.style(theme)}>
        {children}
      </div>
    );
    if (!theme.useSubstrate) return <FormDocumentScaffold buttons={button}>{content}</FormDocumentScaffold>;
    return (
      <CascadeTheme themes={loginEsiaTheme}>
        <FormScaffold>
          <Substrate>
            {content}
            {button}
          </Substrate>
        </FormScaffold>
      </CascadeTheme>
    );
  }
}

// The frame of each step on the way to a wallet: what the customer reads, and the button that leads on.
import type { ComponentChildren } from 'preact';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { FormScaffold } from '~/ravel_app/forms/form_scaffold';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { CbrPmAgreementTheme } from './agreement_theme';
import css from './step_frame.module.css';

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
      <FormScaffold>
        <Substrate>
          {content}
          {button}
        </Substrate>
      </FormScaffold>
    );
  }
}

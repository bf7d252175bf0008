// The frame of each step in opening a wallet: the step's content, and the button that leads to the next step.
import type { ComponentChildren } from 'preact';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { FormScaffold, SpaceBetween } from '~/ravel_app/forms/form_scaffold';
import { FormScaffoldTheme } from '~/ravel_app/forms/form_scaffold_theme';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { CbrPmAgreementTheme } from './agreement_theme';
import css from './step_frame.module.css';

/** Theme of the steps whose button scrolls with the content. */
const loginEsiaTheme = [FormScaffoldTheme.with({ padding: '10px', elementPadding: '0 2px', spacing: 6 })];

const frames = {
  card: (step: ComponentChildren, button: ComponentChildren) => (
    <Substrate>
      {step}
      {button}
    </Substrate>
  ),
  result: (step: ComponentChildren, button: ComponentChildren) => [
    <Substrate key="step">{step}</Substrate>,
    <SpaceBetween key="gap" size={25} />,
    button,
  ],
  list: (step: ComponentChildren, button: ComponentChildren) => [step, button],
};

type Props = {
  /**
   * Layout of the step. In a "document", such as a contract, the button stays below the scrollable part. In the other
   * layouts, the theme decides whether the button stays there or scrolls with the content.
   */
  frame?: keyof typeof frames | 'document';
  button?: ComponentChildren;
  children: ComponentChildren;
};

export class StepFrame extends State<Props> {
  build(): ComponentChildren {
    const { frame = 'card', button, children } = this.props;
    const theme = CascadeTheme.of(this, CbrPmAgreementTheme);
    const step = (
      <div class={css.step} style={CbrPmAgreementTheme.style(theme)}>
        {children}
      </div>
    );
    const isDocument = frame === 'list' ? theme.stretchContent : !theme.useSubstrate;
    if (frame === 'document' || isDocument) return <FormDocumentScaffold buttons={button}>{step}</FormDocumentScaffold>;
    return (
      <CascadeTheme themes={loginEsiaTheme}>
        <FormScaffold>{frames[frame](step, button)}</FormScaffold>
      </CascadeTheme>
    );
  }
}

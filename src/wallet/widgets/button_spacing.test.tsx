import { expect, test } from 'vitest';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { UiButtonsTheme } from '~/ravel_app/controls/ui_button/ui_buttons_theme';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { mount } from '~standin/driver/mount';
import { PetitionButtonSpacing } from './button_spacing';
import { WalletPetitionTheme } from './wallet_petition_theme';

test('spaces a document’s buttons by the theme for documents, or else by the theme for all buttons', () => {
  const buttons = ['accept', 'cancel'].map((id) => <div key={id} id={id} style={{ height: '20px' }} />);
  const distance = (buttonsSpacing?: number) => {
    const themes = [
      UiButtonsTheme.with({ direction: 'vertical', spacing: 12 }),
      WalletPetitionTheme.with({ buttonsSpacing }),
    ];
    const root = mount(
      <CascadeTheme themes={themes}>
        <PetitionButtonSpacing>
          <FormDocumentScaffold buttons={buttons} />
        </PetitionButtonSpacing>
      </CascadeTheme>,
    );
    const [accept, cancel] = ['#accept', '#cancel'].map(
      (id) => root.querySelector(id)?.getBoundingClientRect().top ?? 0,
    );
    return Number(cancel) - Number(accept) - 20;
  };
  expect([distance(), distance(30)]).toEqual([12, 30]);
});

// Tells a customer who has ordered a statement that the bank is preparing it. They can order another statement or close
// the page.
import type { ComponentChildren } from 'preact';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { logNavigationFailure } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { ButtonSpacing } from '~/wallet/widgets/button_spacing';
import { PetitionViewTheme } from './petition_view_theme';
import { ResultHeader } from './result_header';

/** Uses the page's texts "successText", "orderNew" and "doneButton". */
export class OrderDocumentView extends L10n(State) {
  build(): ComponentChildren {
    const { doneButtonColor: textColor, doneButtonBorderColor: borderColor } = CascadeTheme.of(this, PetitionViewTheme);
    const buttons = (
      <>
        <UiButton onPressed={this.goToOrderNew}>{this.l10n('orderNew')}</UiButton>
        <UiButton variant="light" onPressed={() => routeOf(this)?.close()} theme={{ textColor, borderColor }}>
          {this.l10n('doneButton')}
        </UiButton>
      </>
    );
    return (
      <ButtonSpacing spacing={16}>
        <FormDocumentScaffold buttons={buttons}>
          <ResultHeader icon="document" badge="wait" title={this.l10n('successText')} />
        </FormDocumentScaffold>
      </ButtonSpacing>
    );
  }

  private readonly goToOrderNew = (): void => {
    navigatorOf(this).pushReplacementNamed('cbr_pm/order_report_create').catch(logNavigationFailure);
  };
}

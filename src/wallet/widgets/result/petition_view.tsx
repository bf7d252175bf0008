// The result of an operation, with its details and a button that leads to the next page.
import type { ComponentChildren } from 'preact';
import { finalize } from 'rxjs';
import { clearPetitionRouters } from '~/morvel_core/petitions/clear_petition_routers';
import { WalletPetition } from '~/morvel_core/petitions/petition_service';
import { Progress } from '~/morvel_core/progress/progress';
import { ViewBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { ViewTheme } from '~/morvel_widgets/doc_scaffold/doc_scaffold_themes';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import type { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { CollapseTitle } from '~/ravel_app/controls/collapse/collapse_title';
import { CollapseWidget } from '~/ravel_app/controls/collapse/collapse_widget';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { Dictionary } from '~/toolkit/dictionary';
import { logFailure, logNavigationFailure } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { PetitionViewTheme } from './petition_view_theme';
import css from './result.module.css';
import { type ResultBadge, ResultHeader } from './result_header';

type Props = {
  /** The name of the page that the button opens. */
  nextRoute: string;
  /** How the names of the operation's pages begin, such as "cbr_pm/". Defaults to "petition/", for documents. */
  flow?: string;
  /** The document's id. The document's fields are only shown if `id` and `code` are both set. */
  id?: string;
  /** The document's type, such as "wallet_sell". */
  code?: string;
  /** Defaults to the page's text "view.successText". */
  titleText?: string;
  /** The icon and color of the result. Defaults to a success. */
  outcome?: ResultBadge;
  /** Defaults to the page's text "btnNextRoute". */
  buttonText?: string;
  /** Shown below the title. */
  note?: ComponentChildren;
  hasFieldsDetails?: boolean;
  /** Details to show instead of the document's fields. */
  specificBody?: ComponentChildren;
  /** Called when the button is tapped, instead of opening `nextRoute`. */
  specificButtonCallback?(): void;
};

/** Style of the document's fields. It doesn't apply to `specificBody`. */
const fieldThemes = [
  ViewTheme.with({
    padding: '0',
    labelColor: 'inherit',
    labelGap: 5,
    labelSize: 12,
    labelWeight: 700,
    valueSize: 14,
    decoration: null,
  }),
];

export class PetitionView extends UnSubscriber(OnInitPage(RouterInfo(L10n(State<Props>)))) {
  private readonly expanded = new FormControl(false);
  /** Follows `expanded` when the animation has ended, so that the header's text changes only then. */
  private readonly animate = new FormControl(false);
  private fields: Dictionary = {};

  /**
   * Loads the document's fields if the page shows them. A failure to load them is only logged, because the result of
   * the operation is shown anyway.
   */
  onInitPage(): void {
    const { id, code, specificBody, hasFieldsDetails = true } = this.props;
    if (!id || !code || specificBody || !hasFieldsDetails) return;
    Progress.showProgress(this);
    const service = Injector.get(WalletPetition);
    const info = service.petitionInfo(code, id).pipe(finalize(() => Progress.hideProgress(this)));
    const show = ({ fields = {} }: { fields?: Dictionary }) => {
      this.fields = fields;
      this.redraw();
    };
    this.subscriptions.add(
      info.subscribe({ next: show, error: (error) => logFailure("The document's details could not be loaded", error) }),
    );
  }

  build(): ComponentChildren {
    const { titleText, buttonText, note, hasFieldsDetails = true, specificButtonCallback } = this.props;
    const { outcome = { badge: 'success' } } = this.props;
    const theme = CascadeTheme.of(this, PetitionViewTheme);
    const content = (
      <div style={PetitionViewTheme.style(theme)}>
        <ResultHeader icon="digital_ruble" title={titleText ?? this.l10n('view.successText')} {...outcome} />
        {note && <p class={css.note}>{note}</p>}
        {hasFieldsDetails && this.details({ padding: theme.collapseTitlePadding, ...theme.collapseTitleTheme })}
      </div>
    );
    const button = (
      <UiButton onPressed={specificButtonCallback ?? this.openNextPage} theme={{ width: theme.nextButtonWidth }}>
        {buttonText ?? this.l10n('btnNextRoute')}
      </UiButton>
    );
    if (!theme.useSubstrate) return <FormDocumentScaffold buttons={button}>{content}</FormDocumentScaffold>;
    return (
      <>
        {content}
        <div class={css.next}>{button}</div>
      </>
    );
  }

  private details(titleTheme: CollapseExpansionTheme): ComponentChildren {
    const { expanded, animate } = this;
    return (
      <section class={css.details}>
        <CollapseTitle
          expanded={expanded}
          animate={animate}
          locale={this.l10nTable('view.detailBlockHeader') ?? {}}
          theme={titleTheme}
        />
        <CollapseWidget expanded={expanded} onAnimationEnd={() => animate.setValue(expanded.value)}>
          <div class={css.body}>{this.props.specificBody ?? this.documentFields()}</div>
        </CollapseWidget>
      </section>
    );
  }

  private documentFields(): ComponentChildren {
    return (
      <CascadeTheme themes={fieldThemes}>
        <div class={css.fields}>{Object.entries(this.fields).map(this.field)}</div>
      </CascadeTheme>
    );
  }

  private readonly field = ([name, value]: [string, unknown]): ComponentChildren =>
    value != null && (
      <ViewBlock
        key={name}
        label={this.l10n(name)}
        value={String(value)}
        type={name === 'amount' ? 'amount' : 'text'}
        currency="RUB"
      />
    );

  /**
   * Opens the next page, and closes the operation's pages once the next page has loaded. If the next page was already
   * open below the operation's pages, also closes that older copy. Otherwise the customer would see the same page again
   * after going back. If the route table sets `usePushNamedAndRemoveUntilAfterView`, closes all other pages.
   */
  private readonly openNextPage = (): void => {
    const { nextRoute, flow } = this.props;
    const isOther = clearPetitionRouters(flow);
    const isKept = this.data.usePushNamedAndRemoveUntilAfterView
      ? () => false
      : (route: Route) => isOther(route) && route.settings.name !== nextRoute;
    navigatorOf(this).pushNamedAndRemoveUntil(nextRoute, isKept).catch(logNavigationFailure);
  };
}

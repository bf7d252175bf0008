// What the customer sees of an operation that is done: that it is, its details, and the way on.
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
import { logFailure, notOpened } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { PetitionViewTheme } from './petition_view_theme';
import css from './result.module.css';
import { type Outcome, ResultHeader } from './result_header';

type Props = {
  /** Where the button leads. */
  nextRoute: string;
  /** How the names of the operation's own pages begin; they close. Those of a document when unset. */
  flow?: string;
  /** The document's id and type; without both there are no fields to show. */
  id?: string;
  code?: string;
  /** The page's text "view.successText" when unset. */
  titleText?: string;
  /** How far the operation is, when it isn't done. */
  outcome?: Outcome;
  /** The page's text "btnNextRoute" when unset. */
  buttonText?: string;
  /** Stands under the title. */
  note?: ComponentChildren;
  hasFieldsDetails?: boolean;
  /** The page's own details, in place of the document's fields. */
  specificBody?: ComponentChildren;
  /** What the button does in place of leading on. */
  specificButtonCallback?(): void;
};

/** The look of the document's fields. The details that a page brings look as everywhere. */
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
  /** Follows `expanded` once the block has come to rest. */
  private readonly animate = new FormControl(false);
  private fields: Dictionary = {};

  /** Loads the fields if they are to be shown. The operation is done also when that fails. */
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
      info.subscribe({ next: show, error: (error) => logFailure('The document was not read', error) }),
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
      <UiButton onPressed={specificButtonCallback ?? this.goOn} theme={{ width: theme.nextButtonWidth }}>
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
          <div class={css.body}>{this.props.specificBody ?? this.ownFields()}</div>
        </CollapseWidget>
      </section>
    );
  }

  private ownFields(): ComponentChildren {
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

  /** The page stays until the next one is there. An older one of that name goes: back shall not lead to it again. */
  private readonly goOn = (): void => {
    const { nextRoute, flow } = this.props;
    const isOther = clearPetitionRouters(flow);
    const isKept = this.data.usePushNamedAndRemoveUntilAfterView
      ? () => false
      : (route: Route) => isOther(route) && route.settings.name !== nextRoute;
    navigatorOf(this).pushNamedAndRemoveUntil(nextRoute, isKept).catch(notOpened);
  };
}

// The header above the operations of one day.
import type { ComponentChildren } from 'preact';
import { toDateText } from '~/morvel_core/utils/date_text';
import { dateToText } from '~/ravel_app/date_utils/date_format';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { CbrPmDetailsTheme } from '~/wallet/widgets/link_list/cbr_pm_details_theme';
import css from './history_page.module.css';

export class OperationHeader extends L10n(State<{ date: Date }>) {
  build(): ComponentChildren {
    const { date } = this.props;
    const { operationHeaderFormat, operationHeaderStyle } = CascadeTheme.of(this, CbrPmDetailsTheme);
    return (
      <h3 class={css.day} style={operationHeaderStyle}>
        {operationHeaderFormat === 'dateToText' ? dateToText.format(date) : toDateText(this.l10n, date)}
      </h3>
    );
  }
}

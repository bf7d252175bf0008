// The layouts that the route tables refer to by name.
import type { ComponentChildren } from 'preact';
import { LayoutBottomSheet } from '~/morvel_widgets/layout/layout_bottom_sheet';
import { PageLayout, simpleLayout } from '~/morvel_widgets/layout/page_layout';
import { dialogLayout } from '~/morvel_widgets/layout/simple_dialog';
import type { LayoutFunction } from '~/ravel_app/app/app_module';
import { OnWillPopScope } from '~/ravel_app/async_page/on_will_pop_scope';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';

/**
 * For pages without a title bar. On the first page, the Back button does nothing. Otherwise it would close the module.
 */
class ShellLayout extends OnWillPopScope(State<{ variant: 'summary' | 'login'; children?: ComponentChildren }>) {
  onWillPopScope(): boolean {
    return navigatorOf(this).canPop();
  }

  build(): ComponentChildren {
    return <PageLayout {...this.props} />;
  }
}

const walletBottomSheet: LayoutFunction = (page) => (
  <LayoutBottomSheet variant="walletBottomSheet">{page}</LayoutBottomSheet>
);

export const appLayouts: Readonly<Record<string, LayoutFunction>> = {
  dialogLayout,
  loginLayout: (page) => <ShellLayout variant="login">{page}</ShellLayout>,
  simpleLayout,
  mainLayout: (page) => <ShellLayout variant="summary">{page}</ShellLayout>,
  walletBottomSheet,
  modalLayout: walletBottomSheet,
  bottomSheetLayout: (page) => (
    <LayoutBottomSheet theme={{ withCloseButton: false, titlePadding: '0 16px' }}>{page}</LayoutBottomSheet>
  ),
};

// The page in a tab. Its code is loaded when the tab is first opened.
import type { ComponentChildren, ComponentType } from 'preact';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';

export class TabPage extends L10n(State<{ load(): Promise<ComponentType> }>) {
  private Page: ComponentType | undefined;
  private hasFailed = false;

  override async initState(): Promise<void> {
    super.initState();
    try {
      this.Page = await this.props.load();
    } catch (error) {
      console.error(error);
      this.hasFailed = true;
    }
    this.redraw();
  }

  build(): ComponentChildren {
    const { Page, hasFailed } = this;
    if (hasFailed) return <p role="alert">{this.l10n('unmappedError')}</p>;
    return Page ? <Page /> : <Spinner />;
  }
}

// A small module for trying the framework without a bank: a page, a sheet that returns an answer, and pages that load
// slowly or fail.
import type { ComponentChildren } from 'preact';
import { type AppModule, appModules } from '~/ravel_app/app/app_module';
import { Page } from '~/ravel_app/async_page/page';
import { L10n } from '~/ravel_app/localization/l10n';
import { navigatorOf } from '~/toolkit/navigator';
import { State } from '~/toolkit/state';

class SamplePage extends Page {
  private answer: string | undefined;

  override onInitPage(): void {
    this.setTitle(this.l10n('title'));
  }

  build(): ComponentChildren {
    return (
      <div style={{ padding: '16px' }}>
        <p>{this.l10n('greeting', { name: String(this.params.name) })}</p>
        {this.answer && <p>{this.l10n('answer', { answer: this.answer })}</p>}
        <button type="button" onClick={() => this.ask()}>
          {this.l10n('ask')}
        </button>
      </div>
    );
  }

  private async ask(): Promise<void> {
    this.answer = await navigatorOf(this).pushNamed<string>('sample/sheet');
    this.redraw();
  }
}

class SampleSheet extends L10n(State) {
  build(): ComponentChildren {
    return (
      <div style={{ padding: '32px 16px', background: 'var(--app-card-color)' }}>
        <button type="button" onClick={() => navigatorOf(this).pop('да')}>
          {this.l10n('agree')}
        </button>
      </div>
    );
  }
}

const slowly = () => new Promise<() => ComponentChildren>((resolve) => setTimeout(resolve, 1000, () => <SamplePage />));
const broken = (): never => {
  throw new Error('broken');
};

const sampleModule: AppModule = {
  moduleProviders: [],
  moduleEnvironment: Promise.resolve({}),
  moduleLocalized: {},
  moduleRouters: [
    {
      path: 'sample',
      layout: 'simpleLayout',
      locale: () => ({
        title: 'Проверка модуля',
        greeting: 'Здравствуйте, {name}!',
        ask: 'Спросить',
        agree: 'Согласиться',
        answer: 'Ответ: {answer}',
      }),
      children: [
        { path: 'page/:name', builder: () => <SamplePage /> },
        { path: 'sheet', layout: { modal: true }, builder: () => <SampleSheet /> },
        { path: 'slow', loader: slowly },
        { path: 'unloadable', loader: () => Promise.reject(new Error('offline')) },
        { path: 'broken', builder: broken },
      ],
    },
  ],
};

export function addSampleModule(): void {
  if (!appModules.includes(sampleModule)) appModules.push(sampleModule);
}

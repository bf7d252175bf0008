// Plays the bank's app around the module: the customer's accounts, the wallet card, and the screen that shows the module.
import { type ComponentChildren, createRef, render } from 'preact';
import { record } from '~/host/host_port';
import { State } from '~/toolkit/state';
import { onModuleStart } from '../host/frame_host';
import type { MemoryHost } from '../host/memory_host';
import css from './bank_app.module.css';
import { entries } from './entries';
import { type Login, login, type Owner, startHost } from './host';

type Account = { name: string; number: string; balance: number };
type Sms = { text: string };

const owners: Record<Owner, string> = { person: 'Иван Иванов', company: 'ООО «Ромашка»', newcomer: 'Мария Сидорова' };
const rubles = new Intl.NumberFormat('ru-RU', { style: 'currency', currency: 'RUB' });

class BankApp extends State {
  private owner: Owner = 'person';
  private theme = 'light';
  private session: Login | undefined;
  private accounts: Account[] = [];
  private wallet: { id?: unknown; balance?: unknown } = {};
  private host: MemoryHost | undefined;
  /** The module's screen is in front. */
  private showsModule = false;
  private sms: Sms | undefined;
  /** Leaves the portal of the state services, while that is in front. */
  private leavePortal: ((isLoggedIn: boolean) => void) | undefined;
  private log: string[] = [];
  private readonly frame = createRef<HTMLIFrameElement>();

  override initState(): void {
    super.initState();
    import.meta.hot?.on('sms', (sms: Sms) => {
      this.sms = sms;
      this.redraw();
      setTimeout(() => {
        this.sms = undefined;
        this.redraw();
      }, 8000);
    });
  }

  override componentDidMount(): void {
    const frame = this.frame.current as HTMLIFrameElement;
    onModuleStart(frame, (wire) => this.connect(startHost(wire, this.owner, this.theme, () => this.openPortal())));
    this.enter(this.owner);
  }

  build(): ComponentChildren {
    return (
      <main class={css.desk}>
        <div class={css.controls}>
          {(Object.keys(owners) as Owner[]).map((owner) => (
            <button key={owner} type="button" aria-pressed={owner === this.owner} onClick={() => this.enter(owner)}>
              {owners[owner]}
            </button>
          ))}
          <button type="button" onClick={() => this.switchTheme()}>
            {this.theme === 'light' ? 'Тёмная тема' : 'Светлая тема'}
          </button>
          <button type="button" onClick={() => this.back()}>
            ◁ Назад
          </button>
        </div>
        <div class={css.phone}>
          {this.home()}
          <iframe ref={this.frame} class={css.module} hidden={!this.showsModule} title="Модуль" />
          {this.leavePortal && (
            <div class={css.portal}>
              <h1>Портал госуслуг</h1>
              <button type="button" onClick={() => this.leavePortal?.(true)}>
                Войти
              </button>
              <button type="button" onClick={() => this.leavePortal?.(false)}>
                Отмена
              </button>
            </div>
          )}
          {this.sms && (
            <div class={css.sms} role="status">
              <b>SMS от банка</b> {this.sms.text}
            </div>
          )}
        </div>
        <pre class={css.log}>{this.log.join('\n')}</pre>
      </main>
    );
  }

  private home(): ComponentChildren {
    return (
      <div class={css.home} inert={this.showsModule}>
        <h1>{owners[this.owner]}</h1>
        <button class={css.wallet} type="button" onClick={() => this.open(entries.wallet(this.wallet.id))}>
          <span>Счёт цифрового рубля</span>
          <b>{this.wallet.id ? rubles.format(Number(this.wallet.balance)) : 'Открыть'}</b>
        </button>
        <h2>Счета</h2>
        {this.accounts.map(({ name, number, balance }) => (
          <div key={number} class={css.account}>
            <span>
              {name} ·· {number.slice(-4)}
            </span>
            <b>{rubles.format(balance)}</b>
          </div>
        ))}
        {this.payments()}
      </div>
    );
  }

  private payments(): ComponentChildren {
    if (!this.wallet.id) return null;
    return (
      <>
        <h2>Платежи</h2>
        {entries.payments[this.owner === 'company' ? 'company' : 'person'].map(({ title, ...entry }) => (
          <button key={title} class={css.account} type="button" onClick={() => this.open(entry)}>
            {title}
          </button>
        ))}
      </>
    );
  }

  private openPortal(): Promise<boolean> {
    return new Promise((resolve) => {
      this.leavePortal = (isLoggedIn) => {
        this.leavePortal = undefined;
        this.redraw();
        resolve(isLoggedIn);
      };
      this.redraw();
    });
  }

  /** The module's page starts anew for each customer, as after a new login. */
  private async enter(owner: Owner): Promise<void> {
    this.owner = owner;
    this.wallet = {};
    this.showsModule = false;
    this.session = await login(owner);
    await this.loadAccounts();
    if (this.frame.current) this.frame.current.src = `module.html?${owner}&${this.theme}`;
    this.redraw();
  }

  private switchTheme(): void {
    this.theme = this.theme === 'light' ? 'dark' : 'light';
    this.enter(this.owner);
  }

  private async loadAccounts(): Promise<void> {
    this.accounts = await (await fetch(`/host/accounts/${this.owner}`)).json();
    this.redraw();
  }

  private async connect(host: MemoryHost): Promise<void> {
    this.host = host;
    host.onCall = ({ channel, method, args }) => {
      this.note(`${channel} ${method}`);
      if (method === 'closeScreen') this.showModule(false);
      if (channel === 'login_browser' && method === 'close') this.leavePortal?.(false);
      if (method === 'walletInfo') {
        this.wallet = record(args.wallet);
        this.redraw();
      }
      if (method === 'scanQr') this.open(entries.scannedCode);
      if (method === 'errorToast') this.note(String(args.text));
      if (method === 'needPassword') this.open({ route: 'cbr_pm/request_password' });
    };
    await this.tell('changeEndpoint', { baseUrl: this.session?.endpoint });
    await this.tell('getWalletInfo', { channelName: 'wallet_channel' });
  }

  private async open({ route, args }: { route: string; args?: object | undefined }): Promise<void> {
    this.showModule(true);
    if (!(await this.tell('navigateTo', { navigateUrl: route, args }))) this.showModule(false);
  }

  private async back(): Promise<void> {
    if (this.leavePortal) return this.leavePortal(false);
    if (!this.showsModule) return;
    const { handled } = record(await this.host?.call('system', 'back'));
    if (!handled) this.showModule(false);
  }

  private showModule(shown: boolean): void {
    this.showsModule = shown;
    if (!shown) this.loadAccounts();
    this.redraw();
  }

  private async tell(methodName: string, args: object): Promise<boolean> {
    try {
      await this.host?.call('wallet_channel', methodName, { methodName, ...this.session, ...args });
      this.note(`← ${methodName}`);
      return true;
    } catch (error) {
      this.note(`← ${methodName}: ${error}`);
      return false;
    }
  }

  private note(line: string): void {
    this.log = [...this.log.slice(-30), line];
    this.redraw();
  }
}

render(<BankApp />, document.body);

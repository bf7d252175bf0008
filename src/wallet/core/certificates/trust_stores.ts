// Fills the crypto SDK's stores with the authorities' certificates and revocation lists, without which it signs nothing, and
// gives it the bank's certificate to encrypt for.

import { firstValueFrom, lastValueFrom } from 'rxjs';
import * as v from 'valibot';
import type { Cbrpm } from '~/cbrpm/cbrpm';
import { KeyType } from '~/cbrpm/cbrpm_injector';
import type { Platform } from '~/host/platform';
import type { Config } from '~/ravel_app/config/config';
import { logFailure } from '~/toolkit/log_failure';
import type { ProxyTlsApiClient } from '~/wallet/core/tls/proxy_tls_api_client';

type TrustFile = {
  /** The SDK's number for the kind of certificate; a revocation list has none. */
  readonly certificateType?: number | undefined;
  /** A file with a name is installed once for the life of the app, wherever it comes from. */
  readonly name?: string;
  readonly load: () => Uint8Array | Promise<Uint8Array>;
};

const activeFiles = v.array(v.object({ type: v.string(), uuid: v.string(), name: v.string() }));
const crlAssets = v.nullish(v.array(v.string()), []);
const certificateAssets = v.nullish(v.array(v.object({ fileName: v.string(), type: v.number() })), []);

const installedFiles = 'uploadFileList';
const encryptionUserId = 'cr_ko';
const encryptionFile = 'ko.cer';
/** The certificates of authorities. */
export const authorityType = 1;

export class TrustStores {
  private run: Promise<void> | undefined;
  private encryptionCertificate: Uint8Array | undefined;
  private registration: Promise<void> | undefined;

  constructor(
    private readonly platform: Platform,
    private readonly cbrPm: Cbrpm,
    private readonly config: Config,
    private readonly client: ProxyTlsApiClient,
  ) {}

  /**
   * Resolves once the stores are filled, which happens once a run of the module. While the bank's list can't be had, each
   * call tries again, and resolves all the same: what was installed before may do.
   */
  updateCertsAndCrls(): Promise<void> {
    // Only the call that started the run hears of its failure.
    if (this.run) return this.run.catch(() => {});
    this.run = this.fill().then(
      (isWhole) => {
        if (!isWhole) this.run = undefined;
      },
      (error) => {
        this.run = undefined;
        throw error;
      },
    );
    return this.run;
  }

  /** The SDK's user that encrypts for the bank, with the certificate of this run; empty when there never was one. */
  async encryptionUser(): Promise<string> {
    await this.updateCertsAndCrls();
    if (this.encryptionCertificate) {
      this.registration ??= this.registerKoUser(this.encryptionCertificate).finally(() => {
        this.registration = undefined;
      });
      await this.registration;
    }
    return String(this.platform.preferences.get(encryptionUserId) ?? '');
  }

  /** Installs the files in their order. After a failure, which is only logged, it goes on or leaves out the rest. */
  async install(files: readonly TrustFile[], { goOn }: { goOn: boolean }): Promise<void> {
    for (const { certificateType, name, load } of files) {
      if (name !== undefined && this.installed.some((known) => lastSegment(known) === lastSegment(name))) continue;
      try {
        const bytes = await load();
        if (bytes.length === 0) continue;
        if (certificateType === undefined) await this.cbrPm.crlToStore(bytes);
        else await this.cbrPm.certToStore(bytes, certificateType);
        if (name !== undefined) this.platform.setPreference(installedFiles, [...this.installed, name]);
      } catch (error) {
        logFailure(`Файл не загружен ${name ?? ''}`, error);
        if (!goOn) return;
      }
    }
  }

  private get installed(): readonly string[] {
    const names = this.platform.preferences.get(installedFiles);
    return Array.isArray(names) ? names : [];
  }

  /** Tells whether the bank's list was to be had. */
  private async fill(): Promise<boolean> {
    const crls = v.parse(crlAssets, this.config.get('cbr_pm_crls'));
    const certificates = v.parse(certificateAssets, this.config.get('cbr_pm_certs'));
    const crlFiles = crls.map((name) => ({ name, load: () => loadAsset(name) }));
    await this.install(crlFiles, { goOn: false });
    const isWhole = await this.installRemoteCrls();
    const certificateFiles = certificates.map(({ fileName: name, type }) => {
      return { name, certificateType: type, load: () => loadAsset(name) };
    });
    await this.install(certificateFiles, { goOn: false });
    return isWhole;
  }

  /** Installs what is on the bank's list; tells whether that was to be had. */
  async installRemoteCrls(): Promise<boolean> {
    const listed = await this.loadList();
    if (!listed) return false;
    const encryption = listed.find(({ name }) => name === encryptionFile);
    const files = listed
      .filter((file) => file !== encryption)
      .map(({ type, name, uuid }) => {
        return { name, certificateType: type === 'CER' ? authorityType : undefined, load: () => this.download(uuid) };
      });
    await this.install(files, { goOn: true });
    if (encryption) this.encryptionCertificate = await this.download(encryption.uuid);
    return true;
  }

  private async loadList(): Promise<v.InferOutput<typeof activeFiles> | undefined> {
    const { client, path } = this.client.route('/cert/active_list', { isPlain: true });
    try {
      return v.parse(activeFiles, await firstValueFrom(client.send('GET', path)));
    } catch (error) {
      logFailure("The list of trusted certificates can't be had", error);
      return undefined;
    }
  }

  private async download(uuid: string): Promise<Uint8Array> {
    const { client, path } = this.client.route(`/cert/download?uuid=${encodeURIComponent(uuid)}`, { isPlain: true });
    const { bytes } = await lastValueFrom(client.download(path, { httpMethod: 'GET', needOpen: false }));
    return bytes ?? new Uint8Array();
  }

  private async registerKoUser(certificate: Uint8Array): Promise<void> {
    const userId = String(this.platform.preferences.get(encryptionUserId) ?? crypto.randomUUID());
    try {
      await this.cbrPm.userRegister(userId, KeyType.wallet, null, true);
      this.platform.setPreference(encryptionUserId, userId);
      await this.cbrPm.userSetCert(userId, KeyType.wallet, certificate);
    } catch (error) {
      // It may have arrived damaged: the next who needs it has it fetched again.
      this.run = undefined;
      throw error;
    } finally {
      this.encryptionCertificate = undefined;
    }
  }
}

const lastSegment = (name: string) => name.slice(name.lastIndexOf('/') + 1);

async function loadAsset(name: string): Promise<Uint8Array> {
  const reply = await fetch(name);
  if (!reply.ok) throw new Error(`status ${reply.status}`);
  return new Uint8Array(await reply.arrayBuffer());
}

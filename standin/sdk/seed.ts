// Installs a wallet's key in the SDK stand-in, with the same steps as the wallet: container, certificate request,
// certificate.
import type { Authority } from './authority';
import type { Bytes } from './keys';
import type { Sdk } from './sdk';

export interface KeyOwner {
  /** Id of the container with the wallet's key. The module stores it in its preferences. */
  userId: string;
  /** Password of the wallet's key. Without one, the SDK never asks for it. */
  password?: string;
  /** Id of the container with the key of the wallet's own TLS connection. That key has no password. */
  tlsUserId: string;
  name: string;
  participantId: string;
  walletId: string;
}

/** Customers with an open wallet. The participant id of a company begins with "g.ru.cbrdc.prt.org.". */
export const person: KeyOwner = {
  userId: '5f0c1c5e-6f0b-4d0a-9a51-0d6f5a3c7e11',
  password: 'Wallet-1',
  tlsUserId: '0b9f3d52-7c1a-4e6d-8a04-2f5e9c7d1b33',
  name: 'Иванов Иван Иванович',
  participantId: 'g.ru.cbrdc.prt.ind.1001',
  walletId: '4070100000000001001',
};

export const company: KeyOwner = {
  userId: 'c2a7d9f4-1b3e-4c58-8f60-7e9b2d4a6c22',
  password: 'Wallet-2',
  tlsUserId: 'e47a1c80-93b5-4f2e-b6d1-5a0c8f3e7d44',
  name: 'ООО "Ромашка"',
  participantId: 'g.ru.cbrdc.prt.org.2002',
  walletId: '4070100000000002002',
};

/** A customer whose certificate is revoked. */
export const revoked: KeyOwner = {
  userId: '8d3b6e10-52c9-4a7f-b1e8-3c6f0a9d2e55',
  password: 'Wallet-3',
  tlsUserId: 'a9f2c4d6-0e71-4b38-95ad-6b1c8e3f7d66',
  name: 'Белова Ольга Петровна',
  participantId: 'g.ru.cbrdc.prt.ind.7007',
  walletId: '4070100000000007007',
};

export interface InstalledKey {
  fingerprint: string;
  certificate: Bytes;
}

/**
 * Key type 1 is the wallet's key, and 2 the key of its TLS connection. The container is locked afterwards, as after a
 * restart.
 */
export async function installKey(
  sdk: Sdk,
  authority: Authority,
  owner: KeyOwner,
  keyType: 1 | 2,
): Promise<InstalledKey> {
  const ask = async (method: string, args: object) => {
    const { status, payload } = await sdk.call({ method, args });
    if (status !== 0) throw new Error(`The SDK method "${method}" failed with the status ${status}`);
    return payload;
  };
  const isTls = keyType === 2;
  const user = { UUID: isTls ? owner.tlsUserId : owner.userId, KEY_TYPE: keyType };
  await ask('cbrpm_cert_to_store', { CERT: authority.root, CERT_TYPE: 1 });
  await ask('cbrpm_user_register', { ...user, PIN: isTls ? null : owner.password });
  const request = await ask('cbrpm_user_certreq', {
    ...user,
    SUBJECT: `C=RU, L=CBDC, GN=Пользователь ПлЦР, O=${owner.participantId}, CN=Банк, OU=${owner.walletId}`,
    ALT_NAME_IN: owner.name,
    ALT_NAME_ORGANIZATION: '',
    USAGE_OID: isTls ? '1.3.6.1.5.5.7.3.2' : '',
    TEMPLATE_OID: '',
  });
  const certificate = await authority.issue(request as Bytes);
  await ask('cbrpm_user_set_cert', { ...user, CERT: certificate });
  const fingerprint = (await ask('cbrpm_user_fingerprint', user)) as string;
  await ask('cbrpm_user_close', user);
  return { fingerprint, certificate };
}

// What the wallet's page offers to do with the money. The setting "ovant.cbr_pm.actions.transfer_items" changes the list.
import * as v from 'valibot';
import { flag, jsonRecord, text } from '~/morvel_core/utils/json_record';

const transferItem = jsonRecord(
  v.object({
    /** Names the item, and its text. */
    code: v.string(),
    icon: text,
    route: text,
    /** "physical" or "corporate": only these customers are offered it. */
    allowedType: text,
    /** Shown when there is no text for the code. */
    label: text,
    /** In the setting: takes the item of this code out. */
    disable: flag,
  }),
);
type TransferItem = Readonly<v.InferOutput<typeof transferItem>>;

const defaultTransferItems: readonly TransferItem[] = [
  { code: 'replenish', icon: 'top_up', route: 'petition/wallet_replenishment' },
  { code: 'sell', icon: 'transfer_to_yourself', route: 'petition/wallet_sell' },
  { code: 'budget', icon: 'gis-gmp', route: 'cbr_pm/budget' },
  {
    code: 'by_phone',
    icon: 'transfer_to_another',
    route: 'petition/wallet_by_phone_transfer',
    allowedType: 'physical',
  },
  { code: 'qr', icon: 'qr', route: 'payment/qr', allowedType: 'physical' },
  {
    code: 'b2b_transfer',
    icon: 'transfer_to_another',
    route: 'petition/wallet_b2b_transfer',
    allowedType: 'corporate',
  },
  {
    code: 'transfer_registry',
    icon: 'transfer_to_another',
    route: 'cbr_pm/transfer_registry/list',
    allowedType: 'corporate',
  },
];

/** The items of the setting apply one after another: each adds an item, or changes or removes the one with its code. */
export function transferItems(setting: unknown, customerType: 'physical' | 'corporate'): TransferItem[] {
  const changes = v.safeParse(v.array(transferItem), setting);
  const items = new Map(defaultTransferItems.map((item) => [item.code, item]));
  for (const change of changes.success ? changes.output : []) {
    const { code, disable } = change;
    const known = items.get(code);
    if (disable) items.delete(code);
    else items.set(code, known ? { icon: code, ...known, label: undefined, ...change } : change);
  }
  return [...items.values()].filter(({ allowedType = customerType }) => allowedType === customerType);
}

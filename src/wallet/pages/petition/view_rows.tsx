// The read-only rows of documents and operations: what is confirmed, what was done, and what the history has of it.
import type { ComponentChildren } from 'preact';
import { ViewBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { dateTimeToText } from '~/ravel_app/date_utils/date_format';
import { Injector } from '~/ravel_app/injector/injector';
import type { L10n } from '~/ravel_app/localization/l10n';
import type { Mixed } from '~/toolkit/mixin';

export type ViewRow<T> = {
  /** The key of its text. */
  readonly label: string;
  /** The value's field, if it isn't called like the label. */
  readonly field?: keyof T & string;
  readonly as?: 'amount' | 'account';
  /** The row is left out when it has no value; else a placeholder stands there. */
  readonly optional?: boolean;
  when?(source: T): boolean;
};

/** The labels are the page's texts, those of the first prefix that has one. */
export function viewRows<T extends object>(
  page: Mixed<typeof L10n>,
  rows: readonly ViewRow<T>[],
  source: T,
  prefixes: readonly string[] = [''],
): ComponentChildren[] {
  return rows.map(({ label, field = label, as, optional, when }) => {
    const value = (source as { readonly [field: string]: unknown })[field];
    if ((optional && !String(value ?? '').trim()) || when?.(source) === false) return null;
    const text = prefixes.map((prefix) => page.l10nOptional(prefix + label)).find(Boolean);
    const type = as === 'amount' ? as : 'text';
    return <ViewBlock key={label} label={text ?? label} value={shown(value, as)} type={type} currency="RUB" />;
  });
}

function shown(value: unknown, as?: string): string | undefined {
  if (value === undefined || value === null) return undefined;
  if (value instanceof Date) return dateTimeToText.format(value);
  return as === 'account' ? Injector.get<(account: string) => string>('accountNumber')(String(value)) : String(value);
}

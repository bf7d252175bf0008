// Read-only rows with the values of a document or an operation. The customer sees them before confirming a payment, for
// example, and in the history.
import type { ComponentChildren } from 'preact';
import { Title, ViewBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { ShownAccount } from '~/ravel_app/controls/masks/display_formatters';
import { dateTimeToText, dateToString, parseDate } from '~/ravel_app/date_utils/date_format';
import { Injector } from '~/ravel_app/injector/injector';
import type { L10n } from '~/ravel_app/localization/l10n';
import type { Mixed } from '~/toolkit/mixin';
import { FoldedBlock } from './folded_block';

export type ViewRow<T, Key extends string = string> = {
  /** The text key of the label. */
  readonly label: Key;
  /** The field that has the value. Defaults to `label`. */
  readonly field?: keyof T & string;
  /** Computes the value from the whole document or operation. Used instead of `field`. */
  value?(source: T, l10n: Mixed<typeof L10n>['l10n']): unknown;
  /**
   * Needed if the value is a code: the text key of the table that contains a text for each code. A row whose code isn't
   * in the table has no value.
   */
  readonly names?: string;
  /** Format of the value. By default, a date is shown with its time. Use 'date' to show only the day. */
  readonly as?: 'amount' | 'account' | 'date';
  /** Shown if there is no value. */
  readonly otherwise?: string;
  /** Whether to leave the row out if there is no value. */
  readonly optional?: boolean;
  when?(source: T): boolean;
};

/** Rows under a common title. */
export type ViewGroup<T, Key extends string = string> = {
  /**
   * The text key of the title. If the group has `folded` rows, a tap on the title opens and closes the group. Such a
   * group can do without a title, and is then opened and closed by a tap on `rows`.
   */
  readonly title?: Key;
  readonly rows: readonly ViewRow<T, Key>[];
  /** The rows that are hidden until the customer opens the group. */
  readonly folded?: readonly ViewRow<T, Key>[];
  when?(source: T): boolean;
};

export type ViewRows<T, Key extends string = string> = readonly (ViewRow<T, Key> | ViewGroup<T, Key>)[];

/**
 * Builds the rows. Looks up each label among the page's texts: puts each of the `prefixes` before the text key in turn,
 * and uses the first text found. The row with the label `pinned` stays visible while the others scroll.
 */
export function viewRows<T extends object>(
  page: Mixed<typeof L10n>,
  rows: ViewRows<T>,
  source: T,
  prefixes: readonly string[] = [''],
  pinned?: string,
): ComponentChildren[] {
  return rows.map((row) => {
    if (row.when?.(source) === false) return null;
    if ('rows' in row) return viewGroup(page, row, source, prefixes, pinned);
    const { label, field = label, value: read, names, as, otherwise, optional } = row;
    const rawValue = read ? read(source, page.l10n) : (source as { readonly [field: string]: unknown })[field];
    const value = (names ? page.l10nOptional(`${names}.${rawValue}`) : rawValue) ?? otherwise;
    if (optional && !String(value ?? '').trim()) return null;
    const text = prefixes.map((prefix) => page.l10nOptional(prefix + label)).find(Boolean);
    // If the bank leaves out the amount of a payment, show a placeholder. With 0, the payment would look free of
    // charge.
    const isAmountMissing = label === 'amount' && as === 'amount' && (value ?? '') === '';
    return (
      <ViewBlock
        key={label}
        label={text ?? page.l10n(prefixes.at(-1) + label)}
        value={isAmountMissing ? undefined : formatValue(value, as)}
        type={as === 'amount' && !isAmountMissing ? as : 'text'}
        currency="RUB"
        pinned={label === pinned}
      />
    );
  });
}

function viewGroup<T extends object>(
  page: Mixed<typeof L10n>,
  { title, rows, folded }: ViewGroup<T>,
  source: T,
  prefixes: readonly string[],
  pinned?: string,
): ComponentChildren {
  const visibleRows = viewRows(page, rows, source, prefixes, pinned);
  const text = title && page.l10n(title);
  if (!folded) return [<Title key={title}>{text}</Title>, ...visibleRows];
  return (
    <FoldedBlock key={title ?? rows[0]?.label} title={text} head={visibleRows}>
      {viewRows(page, folded, source, prefixes)}
    </FoldedBlock>
  );
}

/** Matches a date and time in the format that documents use. */
const dateTimePattern = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:?\d\d)?$/;

function formatValue(value: unknown, as?: string): string | undefined {
  if (value === undefined || value === null) return undefined;
  const text = String(value);
  if (as === 'date') return dateToString(value instanceof Date ? value : parseDate(text)) || text;
  if (value instanceof Date) return dateTimeToText.format(value);
  if (dateTimePattern.test(text)) return dateTimeToText.format(new Date(text));
  return as === 'account' ? Injector.get(ShownAccount)(text) : text;
}

// The options for the tax fields of a payment to the state.

export type TaxRecord = {
  /** The value that the payment contains. */
  readonly code: string;
  readonly description: string;
  readonly shortDescription: string;
  readonly sortOrder: number;
};

type Row = readonly [code: string, sortOrder: number, description: string, shortDescription?: string];

export function taxRecords(rows: readonly Row[]): readonly TaxRecord[] {
  return rows.map(([code, sortOrder, description, shortDescription = description]) => {
    return { code, description, shortDescription, sortOrder };
  });
}

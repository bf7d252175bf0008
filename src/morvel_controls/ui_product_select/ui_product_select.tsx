// The field in which the customer chooses one of the bank's products.
import type { Product } from '~/morvel_core/product/product';
import { replaceable } from '~/ravel_app/app/replaceable';
import { UiSelect } from '~/ravel_app/controls/ui_select/ui_select';
import type { FormControl } from '~/ravel_app/forms/form_control';
import type { ThemeKey } from '~/ravel_app/themes/cascade_theme';

export type ProductSelectProps = ThemeKey & {
  /** Holds one of the items themselves: they are compared by identity. */
  control: FormControl<Product>;
  /** Offered in this order. */
  items: FormControl<readonly Product[]>;
  enabled?: boolean;
  /** Shown while nothing is chosen. */
  placeholder?: string;
};

function OwnProductSelect({ placeholder = '', ...props }: ProductSelectProps) {
  return <UiSelect {...props} textResolver={(product) => (product as Product | undefined)?.name ?? placeholder} />;
}

export const UiProductSelect = replaceable('UiProductSelect', OwnProductSelect);

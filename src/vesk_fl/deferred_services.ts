// The shell's services that aren't needed at the start. Their code is loaded later.
import { HostPort } from '~/host/host_port';
import type { UiProductSelect } from '~/morvel_controls/ui_product_select/ui_product_select';
import { CustomerCache } from '~/morvel_core/caches/customer_cache';
import { PetitionService } from '~/morvel_core/petitions/petition_service';
import { RightsService } from '~/morvel_core/rights/rights_service';
import { OpenFilex } from '~/opener_files/open_filex';
import { OtpHandler } from '~/otp_handler/otp_handler';
import { replaceElement } from '~/ravel_app/app/replaceable';
import { Config } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { type Provider, provide } from '~/ravel_app/injector/provider';
import { TaxDictionaries } from '~/wallet/pages/wallet_x2g_transfer/tax_dictionaries';
import { VeskFlUiProductSelect } from './widgets/ui_product_select/ui_product_select';

export const deferredServices: readonly Provider[] = [
  provide(
    RightsService,
    () => new RightsService(Injector.get(Config), Injector.get(CustomerCache), Injector.get(EventService)),
  ),
  provide(OpenFilex, () => new OpenFilex(Injector.get(HostPort))),
  provide(OtpHandler, () => new OtpHandler(Injector.get(HostPort))),
  provide(PetitionService, () => new PetitionService(Injector.get(ApiClient))),
  replaceElement<typeof UiProductSelect>('UiProductSelect', VeskFlUiProductSelect),
  provide(TaxDictionaries, () => taxDictionaries),
];

const taxDictionaries: TaxDictionaries = {
  load: async (type) =>
    type === 'tax_status'
      ? (await import('./tax_status_dictionary')).tax_status_dictionary
      : (await import('./tax_reason_dictionary')).tax_reason_dictionary,
};

// Apart from the service, whose code comes later than that of the route tables.
import { serviceKey } from '~/ravel_app/injector/provider';
import type { PetitionService } from './petition_service';

/** The wallet's documents: its requests take the wallet's way to the bank. */
export const WalletPetition = serviceKey<PetitionService>('WalletPetition');

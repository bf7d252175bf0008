// The key of the service for the wallet's documents, apart from its code, which the route tables don't need.
import { serviceKey } from '~/ravel_app/injector/provider';
import type { PetitionService } from './petition_service';

/** The wallet's documents: its requests take the wallet's way to the bank. */
export const WalletPetition = serviceKey<PetitionService>('WalletPetition');

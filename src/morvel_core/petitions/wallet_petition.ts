// The injector's key of the service for the wallet's documents. It has a file of its own, so that the route tables
// don't load the service's code.
import { serviceKey } from '~/ravel_app/injector/provider';
import type { PetitionService } from './petition_service';

/** The service for the wallet's documents. Its requests use the wallet's HTTP client. */
export const WalletPetition = serviceKey<PetitionService>('WalletPetition');

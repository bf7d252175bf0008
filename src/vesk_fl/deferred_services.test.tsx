// Tests the shell's deferred services, whose code is loaded after the start. Modules of other teams can use these
// services, and can replace them with their own.
import type { ComponentChildren } from 'preact';
import { of } from 'rxjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { UiProductSelect } from '~/morvel_controls/ui_product_select/ui_product_select';
import { PetitionService, WalletPetition } from '~/morvel_core/petitions/petition_service';
import { HttpRights, RightsService } from '~/morvel_core/rights/rights_service';
import { type AppModule, appModules } from '~/ravel_app/app/app_module';
import { replaceElement } from '~/ravel_app/app/replaceable';
import { Config } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { FormControl } from '~/ravel_app/forms/form_control';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { provide, serviceKey } from '~/ravel_app/injector/provider';
import { State } from '~/toolkit/state';
import { startModule } from '~standin/driver/module';
import { person } from '~standin/sdk/seed';

/** Adds a team's module with one page, "gifts/all". */
function addModule(parts: Partial<AppModule>, page = () => <p>Подарки</p>): void {
  const added: AppModule = {
    moduleProviders: [],
    moduleEnvironment: Promise.resolve({}),
    moduleLocalized: {},
    moduleRouters: [{ path: 'gifts', layout: 'simpleLayout', children: [{ path: 'all', builder: page }] }],
    ...parts,
  };
  appModules.push(added);
  onTestFinished(() => void appModules.splice(appModules.indexOf(added), 1));
}

class Gifts {
  constructor(readonly petitions: PetitionService) {}
}

class Reminders {
  rights: RightsService | undefined;
  postConstruct(): void {
    this.rights = Injector.get(RightsService);
  }
}

test.each([false, true])(
  'services of a module can depend on deferred services and look them up (start without deferred services: %s)',
  async (startsWithoutDeferred) => {
    addModule({
      startsWithoutDeferred,
      moduleProviders: [
        provide(Gifts, (petitions) => new Gifts(petitions), { dependsOn: [PetitionService] }),
        provide(Reminders, () => new Reminders()),
      ],
    });
    const { call, open, sees } = await startModule();
    await call('getWalletInfo');
    const found = () => [Injector.get(Gifts).petitions, Injector.get(Reminders).rights];
    expect(found()).toEqual([expect.any(PetitionService), expect.any(RightsService)]);
    await open('gifts/all');
    await sees('Подарки');
    expect([Injector.get(PetitionService), Injector.get(RightsService)]).toEqual(found());
  },
);

test.each([false, true])(
  'deferred services do not replace the services that a module provides itself (start without deferred services: %s)',
  async (startsWithoutDeferred) => {
    class CustomPetitions extends PetitionService {}
    class CustomRights extends RightsService {}
    addModule(
      {
        startsWithoutDeferred,
        moduleProviders: [
          provide(PetitionService, (client) => new CustomPetitions(client), { dependsOn: [ApiClient] }),
          provide(RightsService, (config, events) => new CustomRights(config, new Map() as never, events), {
            dependsOn: [Config, EventService],
          }),
          replaceElement<typeof UiProductSelect>('UiProductSelect', () => <p>Свой выбор</p>),
        ],
      },
      () => <UiProductSelect control={new FormControl()} items={new FormControl()} />,
    );
    const { open, sees } = await startModule({ owner: person });
    await open(`cbr_pm/details/${person.walletId}`);
    await open('gifts/all');
    await sees('Свой выбор');
    expect([PetitionService, RightsService, WalletPetition].map((key) => Injector.get<unknown>(key))).toEqual([
      expect.any(CustomPetitions),
      expect.any(CustomRights),
      expect.any(PetitionService),
    ]);
  },
);

test('pages and route groups of a module can use deferred services', async () => {
  const gifts = serviceKey<Gifts>('gifts');
  class GiftsPage extends State {
    build(): ComponentChildren {
      const isOffered = Injector.get(RightsService).available('gifts');
      return isOffered && Injector.get(gifts).petitions && <p>Подарки</p>;
    }
  }
  const providers = async () => [provide(gifts, () => new Gifts(Injector.get(PetitionService)))];
  const children = [{ path: 'all', builder: () => <GiftsPage /> }];
  addModule({ moduleRouters: [{ path: 'gifts', layout: 'simpleLayout', providers, children }] });
  const { open, sees } = await startModule();
  await open('gifts/all');
  await sees('Подарки');
});

test('updates the customer’s rights even if `RightsService` is not loaded yet', async () => {
  const load = vi.fn(() => of({ gifts: ['disable'] }));
  addModule(
    {
      startsWithoutDeferred: true,
      moduleEnvironment: Promise.resolve({ 'ovant.rights.service.enabled': true }),
      moduleProviders: [provide(HttpRights, () => ({ load }))],
    },
    () => <p>{Injector.get(RightsService).available('gifts') ? 'Подарки' : 'Подарков нет'}</p>,
  );
  const { call, open, sees } = await startModule();
  await call('getWalletInfo');
  expect(Injector.find(RightsService)).toBeUndefined();
  Injector.get(EventService).next('updateRights');
  await expect.poll(() => load.mock.calls.length).toBe(1);
  await open('gifts/all');
  await sees('Подарков нет');
});

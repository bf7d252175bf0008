// Rights are read from the configuration as it is at the moment.
import { expect, test } from 'vitest';
import { Config } from '~/ravel_app/config/config';
import { parseRules } from './right';
import { RightsService } from './rights_service';

test('what is switched on, for everybody or on this platform', () => {
  const config = new Config();
  const rights = new RightsService(config);
  expect([rights.available('sign'), rights.available('sign', { byDefault: false })]).toEqual([true, false]);
  config.set('ovant.rigths.data', {
    on: ['enabled'],
    off: { include: ['disable', 'enabled'] },
    phone: ['web', 'android'],
    web: ['web'],
    nobody: {},
  });
  const available = ['on', 'off', 'phone', 'web', 'nobody', 'other'].filter((name) => rights.available(name));
  expect(available).toEqual(['on', 'phone', 'other']);
});

test.each([
  ['account', 'account', true],
  ['!positiveBalance', 'positiveBalance', false],
  ['allowOutPayments: false', 'allowOutPayments', false],
  ['state: !open', 'state', new Map([['open', false]])],
  ['!state: open: closed', 'state', new Map([['open', true]])],
  [
    'type: metal,   bonus',
    'type',
    new Map([
      ['metal', true],
      ['bonus', true],
    ]),
  ],
])('the rule "%s"', (rule, name, wanted) => {
  expect(parseRules([rule])).toEqual(new Map([[name, wanted]]));
});

// What a developer needs to try the module: passwords, payees and a merchant's QR code.
import type { ComponentChildren } from 'preact';
import { payees } from '~standin/bank/seed';
import css from './bank_app.module.css';
import { codes, type Entry } from './entries';
import { type Owner, owners } from './owners';

type Props = { owner: Owner; code: Entry; chooseCode(code: Entry): void };

export function Hints({ owner, code, chooseCode }: Props): ComponentChildren {
  const { isCompany, key } = owners[owner];
  const { phone, account } = payees[isCompany ? 'company' : 'person'];
  return (
    <dl class={css.hints}>
      <dt>Пароль ключа</dt>
      <dd>{key ? <kbd>{key.password}</kbd> : 'Придумайте его при открытии счёта: буквы, цифры и знак'}</dd>
      <dt>Кому заплатить</dt>
      <dd>
        {!isCompany && (
          <>
            по телефону <kbd>{phone}</kbd> или{' '}
          </>
        )}
        по номеру счёта <kbd>{account}</kbd>
      </dd>
      <dt>
        <label for="code">Код магазина, который увидит камера</label>
      </dt>
      <dd>
        <select
          id="code"
          value={codes.indexOf(code)}
          onChange={({ currentTarget }) => chooseCode(codes[currentTarget.selectedIndex] ?? code)}
        >
          {codes.map(({ title }, index) => (
            <option key={title} value={index}>
              {title}
            </option>
          ))}
        </select>
        <kbd>{String(code.link ?? code.args?.uri)}</kbd>
      </dd>
      <dt>Код из SMS</dt>
      <dd>Приходит сам</dd>
    </dl>
  );
}

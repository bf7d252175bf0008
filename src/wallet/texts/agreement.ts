// Texts of the agreement by which the customer gets access to the wallet.
export const agreementTexts = {
  wallet_access_contract:
    '<p class="big"><b>Счет цифрового рубля уже открыт</b></p><p>У Вас открыт счет цифрового рубля на&nbps;платформе цифрового рубля.</p><p>С помощью нашего приложения {appName} для&nbps;{mobile} через {bankName} вы&nbps;можете получить к&nbps;нему доступ и&nbps;распоряжаться цифровыми рублями.</p><p>Нажимая на кнопку «Cогласен(а)», вы&nbps;соглашаетесь с&nbps;получением такого доступа через {appName} для&nbps;{mobile} и&nbps;{bankName}.</p>',
  wallet_access_contract_corporate:
    '<p class="big"><b>Счет цифрового рубля уже открыт</b></p><p>У Вас открыт счет цифрового рубля на&nbps;платформе.</p><p>С помощью нашего приложения вы&nbps;можете получить к&nbps;нему доступ и&nbps;распоряжаться цифровыми рублями.</p><p>Нажимая на кнопку «Cогласен», вы&nbps;соглашаетесь с&nbps;получением такого доступа через {bankName}.</p>',
  wallet_access_agree_checkbox:
    'Подтверждаю свое согласие с&nbps;выполнением получения доступа к&nbps;счету цифрового рубля',
};

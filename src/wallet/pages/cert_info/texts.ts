// Texts of the certificate page.

/** Labels for the parts of the issuer's and the subject's name, keyed by object identifier. */
const nameParts = {
  '2.5.4.42': 'Приобретенное имя',
  '2.5.4.12': 'Информация',
  '2.5.4.9': 'Адрес',
  '2.5.4.6': 'Код страны',
  '2.5.4.8': 'Регион',
  '2.5.4.7': 'Назначение',
  '2.5.4.10': 'Идентификатор участника',
  '2.5.4.3': 'Тип',
};

export const certInfoTexts = {
  wallet_cert_info: {
    baseInfo: 'Общие сведения',
    serialNumber: 'Серийный номер',
    version: 'Версия',
    algorithm: 'Алгоритм',
    available: 'Срок действия',
    notBefore: 'Не раньше',
    notAfter: 'Не позднее',
    countryName: 'Код страны',
    commonName: 'Тип',
    stateOrProvinceName: 'Регион',
    organizationName: 'Идентификатор участника',
    localityName: 'Назначение',
    organizationUnitName: 'Идентификатор счета цифрового рубля',
    issuer: {
      title: 'Издатель',
      ...nameParts,
    },
    subject: {
      title: 'Субъект',
      ...nameParts,
      '2.5.4.11': 'Идентификатор счета цифрового рубля',
    },
  },
};

/** Bills only have the name of their currency, which is shown if it has no sign here. */
const signs: Record<string, string> = {
  美元: '$',
  欧元: '€',
  英镑: '£',
  日元: 'JP¥',
  韩元: '₩',
  港币: 'HK$',
  港元: 'HK$',
  澳门元: 'MOP$',
  新台币: 'NT$',
  澳元: 'A$',
  加元: 'C$',
  新加坡元: 'S$',
}

/** How amounts of a bill in foreign money are marked; nothing for our own. */
export const signOf = ({ currencyName, exrateValue }: { currencyName?: string; exrateValue?: unknown }) =>
  currencyName && Number(exrateValue) !== 1 ? (signs[currencyName] ?? `${currencyName} `) : undefined

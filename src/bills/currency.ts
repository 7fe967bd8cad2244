/** How amounts of a bill in foreign money are marked; nothing for our own. */
export const signOf = ({ currencyName, exrateValue }: { currencyName?: string; exrateValue?: unknown }) =>
  currencyName && Number(exrateValue) !== 1 ? `${currencyName} ` : undefined

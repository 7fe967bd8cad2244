/** Values that no contract names yet. The sandbox uses them; with a real back end they have to be agreed on. */
export const assumed = {
  /** The status of an approved design version. */
  designPassed: 2,
  /** The list of currencies in which a customer can settle. */
  currencies: 'CurrencyManagement/GetAll',
  /** The status filter for the list of repairs. */
  repairsOf: (status: number) => ({ status }),
}

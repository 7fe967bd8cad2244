/** What no contract names yet. The sandbox takes it so; with a real back end it has to be agreed on. */
export const assumed = {
  /** The status of a design version that has passed. */
  designPassed: 2,
  /** Lists the currencies in which a customer may settle. */
  currencies: 'CurrencyManagement/GetAll',
  /** The status by which repairs are listed. */
  repairsOf: (status: number) => ({ status }),
}

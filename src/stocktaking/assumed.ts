/** What no contract says of stocktaking orders. The sandbox behaves like this; with the chain's own services it has to be agreed on. */
export const assumed = {
  /**
   * An order that needs a second count keeps the first one when it is taken back, until its goods are loaded anew or its zones are
   * replaced. Where a back end puts the first count aside by itself, nobody has to be asked about it.
   */
  firstCountStays: true,
}

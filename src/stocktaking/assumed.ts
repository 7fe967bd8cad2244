/** Behaviour of stocktaking orders that isn't agreed on with the back end yet. The sandbox does as it is written here. */
export const assumed = {
  /**
   * An order that needs a second count keeps the first one when it is taken back, until its goods are loaded anew or its zones are
   * replaced. Where a back end puts the first count aside by itself, nobody has to be asked about it.
   */
  firstCountStays: true,
}

/*
 * Lines of `InvStockcountManagement/Paging` name their codes, in `productUniqueCode` or `uniqueList`. Else a second handheld counts a
 * ring again, and 覆盖 replaces three codes by one: such lines would have to be stored with 0 pieces, and not as taken.
 */

/*
 * A page that is sent once more, since its answer was lost, is known by its `requestSign` and `currentPage`. Else 追加 counts it twice.
 */

/*
 * `AppAddAllSkuUpdate` lists an order's goods with the books of the order's own time, and is assumed to leave the header as it was. Otherwise
 * the first change of a new count's header is refused, as if a colleague had changed it: then `loadAllSku` has to read the header anew.
 */

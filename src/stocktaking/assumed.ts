/** Behaviour of stocktaking orders that isn't agreed on with the back end yet. The sandbox does as it is written here. */
export const assumed = {
  /**
   * When an order that needs a second count is taken back, it keeps the first count until its goods are loaded again or
   * its zones are replaced. If a back end puts the first count aside by itself, the user needn't be asked about it.
   */
  firstCountStays: true,
}

/*
 * Lines of `InvStockcountManagement/Paging` are assumed to contain their codes, in `productUniqueCode` or `uniqueList`.
 * Otherwise a second handheld counts a ring again, and 覆盖 replaces three codes by one. Such lines would have to be
 * stored with 0 pieces, and not as taken.
 */

/*
 * A page that is sent again because its answer was lost is assumed to be recognised by its `requestSign` and
 * `currentPage`. Otherwise 追加 would count it twice.
 */

/*
 * `AppAddAllSkuUpdate` lists an order's goods with the books as of the order's own time, and is assumed to leave the
 * header unchanged. Otherwise the first change of a new count's header is refused, as if a colleague had changed it,
 * and `loadAllSku` would have to read the header again.
 */

/** Values that no contract names yet. The sandbox uses them; with a real back end they have to be agreed on. */
export const assumed = {
  /** The status of an approved design version. */
  designPassed: 2,
  /** The list of currencies in which a customer can settle. */
  currencies: 'CurrencyManagement/GetAll',
  /** Rows of the signed deliveries may have the whole feedback: its number and its photos. */
  isWholeFeedback: ({ id, attachList }: { id?: number; attachList?: unknown }) => !!id && Array.isArray(attachList),
  /** The status filter for the list of repairs. */
  repairsOf: (status: number) => ({ status }),
}

/*
 * Further assumptions: which field of a question has its text (`nameOf` in `newShopProps/decoration.ts` looks for it),
 * and whether the quantities applied for include this request (`ofOthers` in `limits.ts`).
 */

/*
 * Messages about signed deliveries (签收反馈单) name the request's code. Else the user reads "没有找到这张签收反馈单", until the delivery is
 * looked for in `GetSignedList`, too.
 */

/*
 * What the pages rely on, and what there is to do where a back end differs:
 * - A list finds several bills by `anyBillCode`, their numbers joined by commas. Else a 联查 with several hits shows none, or all:
 *   then `several` in `purchaseList.ts` has to ask by another field.
 * - A save of lines with `isUserMakeSure` takes goods that the warehouse lacks, as sending does. Else the second refusal has no 继续.
 * - `Delete` reads its fields from the address. If it wants them in the body: `inBody` of `call.delete`.
 * - The lines of a return-out have their codes, as those of a stock-in. Else tags that are read again are sent again: then `codesOn`
 *   has to ask `QueryUniqueDtlList`.
 * - A line save reckons discounts by quantity anew, right after its number was typed. Else 100 pieces have the discount of 10:
 *   then `handleSave` has to wait for the preview, which `useSums` asks for.
 */
export {}

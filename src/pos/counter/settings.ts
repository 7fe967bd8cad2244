/**
 * What the chain settles for the till of each shop: what each code means, and how it is read (`parameters.ts`):
 * 'number' by `DigitalTypeParameters`, 'switch' by `ParameterHandle`, 'text' by `ReturnParameterValue`, 'several' by
 * `ReturnMultipleParameterSelection`. A code that is missing here doesn't compile. Those of the whole organisation stand in
 * `@/store`.
 */
export interface ShopSettings {
  /** Orders are looked for at all counters, not only at this one. */
  SD0007: 'switch'
  /** More may be sold than is there. */
  SD0010: 'switch'
  /** Goods in orders on hold count as sold. */
  SD0011: 'switch'
  /** Goes along to the printers as it is. */
  SD0015: 'text'
  /** Orders on hold end after so many days; never without a value. */
  SD0018: 'number'
  /** The small ticket's number: 1 no sale has one, 2 a return keeps the sale's. */
  SD0019: 'number'
  /** No sale without a small ticket's number. */
  SD0020: 'switch'
  /** How a line's amount is rounded, and an order's; then the decimals of the order's and the line's. */
  SD0025: 'number'
  SD0026: 'number'
  SD0027: 'number'
  SD0028: 'number'
  /** Points may pay. */
  SD0029: 'switch'
  /** Which prices may be typed while goods come back. */
  SD0030: 'number'
  /** Which promotions of a sold order hold for what is taken instead. */
  SD0033: 'number'
  /** Sold goods come back within so many days; those of groups within so many. */
  SD0036: 'number'
  SD0037: 'number'
  /** 1: each piece has a line of its own. */
  SD0040: 'number'
  /** Members have the prices of the shop's area. */
  SD0042: 'switch'
  /** Price plans hold. */
  SD0043: 'switch'
  /** Above 1 a wallet's payment may be entered later, too. */
  SD0044: 'number'
  /** 1: the coupons of a sale that comes back hold for what is taken instead. */
  SD0045: 'number'
  /** Who chooses among a piece's promotions; 3: the best one holds by itself. */
  SD0058: 'number'
  /** So many characters are cut off a gift card's code that isn't found: in front, and behind. */
  SD0070: 'number'
  SD0071: 'number'
  /** The kind of promotion that sells goods in exchange as a line's second one. */
  SD0074: 'number'
  /** With a value, codes of single pieces aren't checked before settling. */
  SD0075: 'text'
  /** Points and coupons are held until the order stands. */
  SD0077: 'switch'
  /** 2: shops take back what others have sold. */
  SD0078: 'number'
  /** Decimals of an amount that is collected. */
  SD0087: 'number'
  /** The goods that are shopping bags, and whether a sale needs one. */
  SD0090: 'several'
  SD0091: 'switch'
  /** 1: cents below the smallest coin are given up. */
  SD0112: 'number'
  /** An order on hold goes to the kitchen at once. */
  SD0122: 'switch'
  /** 1: a line says which other sizes are there. */
  SD0127: 'number'
  /** 1: cash is counted by notes and coins. */
  SD0154: 'number'
  /** 0: the cashier is asked before points are worth more than the sale. */
  SD0173: 'number'
  /** How a late return is applied for; 0 not at all. */
  SD0176: 'number'
  /** 0: nobody is asked for a member before a sale. */
  SD0182: 'number'
  /** 0: a sale whose coupons have run out doesn't come back. */
  SD0195: 'number'
  /** Returned goods may get another salesperson. */
  SD0205: 'switch'
  /** Nothing is added to what comes back. */
  SD0206: 'switch'
  /** Goods taken in exchange cost at least as much as those that come back. */
  SD0214: 'switch'
}
export type ShopSetting = keyof ShopSettings
type Of<Kind> = { [Code in ShopSetting]: ShopSettings[Code] extends Kind ? Code : never }[ShopSetting]
export type SwitchSetting = Of<'switch'>
export type ListSetting = Of<'several'>

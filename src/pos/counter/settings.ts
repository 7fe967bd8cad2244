/**
 * The chain's settings for the till of each shop: what each code means, and how it is read (`parameters.ts`): 'number' by
 * `DigitalTypeParameters`, 'switch' by `ParameterHandle`, 'text' by `ReturnParameterValue`, 'several' by
 * `ReturnMultipleParameterSelection`. A code that is missing here doesn't compile. Those of the whole organisation are in
 * `@/store`.
 */
export interface ShopSettings {
  /** Orders are looked for at all counters, not only at this one. */
  SD0007: 'switch'
  /** More may be sold than is in stock. */
  SD0010: 'switch'
  /** Goods in orders on hold count as sold. */
  SD0011: 'switch'
  /** Passed on to the printers unchanged. */
  SD0015: 'text'
  /** Days after which orders on hold expire; without a value they never do. */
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
  /** 0, also without a value: no price can be typed in any sale. 1: none while goods of a sold order are returned. */
  SD0030: 'number'
  /** Which promotions of a sold order apply to the goods taken in exchange. */
  SD0033: 'number'
  /** Days within which sold goods can be returned; then the same for goods sold to groups. */
  SD0036: 'number'
  SD0037: 'number'
  /** 1: each piece has a line of its own. */
  SD0040: 'number'
  /** Members have the prices of the shop's area. */
  SD0042: 'switch'
  /** Price plans hold. */
  SD0043: 'switch'
  /** Above 1, a wallet's payment can also be entered by hand. */
  SD0044: 'number'
  /** 1: the coupons of a returned sale also apply to the goods taken in exchange. */
  SD0045: 'number'
  /** Who chooses among a piece's promotions; 3: the best one applies automatically. */
  SD0058: 'number'
  /** How many characters are cut off a gift card's code that isn't found: at its start, and at its end. */
  SD0070: 'number'
  SD0071: 'number'
  /** The kind of promotion that sells goods in exchange as a line's second one. */
  SD0074: 'number'
  /** With a value, codes of single pieces aren't checked before settling. */
  SD0075: 'text'
  /** Points and coupons are reserved until the order is made. */
  SD0077: 'switch'
  /** 2: shops accept returns of goods that their owner's other shops have sold. */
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
  /** 1: a line says which other sizes are in stock. */
  SD0127: 'number'
  /** 1: cash is counted by notes and coins. */
  SD0154: 'number'
  /** 0: points can't pay more than the sale costs, and the till offers to reduce them. */
  SD0173: 'number'
  /** How a late return is applied for; 0 not at all. */
  SD0176: 'number'
  /** 0: nobody is asked for a member before a sale. */
  SD0182: 'number'
  /** 0: a sale whose coupons have expired can't be returned. */
  SD0195: 'number'
  /** Returned goods may get another salesperson. */
  SD0205: 'switch'
  /** No goods may be added to a return. */
  SD0206: 'switch'
  /** Goods taken in exchange cost at least as much as the returned goods. */
  SD0214: 'switch'
}
export type ShopSetting = keyof ShopSettings
type Of<Kind> = { [Code in ShopSetting]: ShopSettings[Code] extends Kind ? Code : never }[ShopSetting]
export type SwitchSetting = Of<'switch'>
export type ListSetting = Of<'several'>

/**
 * The settings of the chain that the app reads: each code with what it means. A code that is missing here doesn't compile
 * where it is read. They stand in an object, since editors then show the comment wherever the code is read; the empty texts
 * only say that each value is a text.
 *
 * All of them are requested together. A few others are requested by themselves: `DZ00001`, `DZ00010` and `DZ00005` to
 * `DZ00007`, for the money of customers.
 */
const settings = {
  // Purchasing, and consigned goods.
  /** 0: a purchase line's discount may not be above 1. */
  CG0007: '',
  /** 1: a purchase return with too few pieces in stock names them 实际库存, else 可用库存. */
  CG0008: '',
  /** Unknown: purchase stock-in reads it, nothing uses it. */
  CG0011: '',
  /** 1: a new purchase bill needs its settlement type. */
  CG0012: '',
  /** 1: price mode 12 (retail price) is no longer offered, and each purchase bill must name a mode. */
  CG0015: '',
  /** 1: a purchase bill needs a department. */
  CG0018: '',
  /** 1: purchasing also offers the price modes in foreign money (25 to 28). */
  MC0005: '',

  // Online orders, invoices, wallets, the online mall and members.
  /** 1: an online order whose review is complete is sent as a delivery by hand. */
  DS0001: '',
  /** Unknown: loaded at the till's sign-in, nothing uses it. */
  DS0007: '',
  /** How often the till asks what is waiting for its cashier, in minutes; below 5 never. */
  DS0021: '',
  /** Unknown: loaded at the till's sign-in, nothing uses it. */
  EI0001: '',
  /** The digits with which Alipay's payment codes begin, separated by commas; empty: they aren't checked. */
  FP0002: '',
  /** Address of the online mall behind the goods' QR code; without it there is no QR code. */
  Guide015: '',
  /** The chain's shop in that mall. */
  Guide0151: '',
  /** How members prove who they are before they pay or use benefits: 1 by password, 3 not at all, else as they choose. */
  Member004: '',

  // Requests of the store terminal.
  /** 1: a request for materials that is sent is audited at once. */
  DZ00011: '',

  // Stock.
  /**
   * Whether more pieces than are in stock may be sent out, after a confirmation: 1 yes, 0 no. Without a value,
   * wholesale allows it and purchasing doesn't.
   */
  KC0004: '',
  /** 1, 3, 4, 5: transfers are received against what was sent. 2 to 6: an audit copies no sent quantities into the receipt. */
  KC0011: '',
  /** Whose warehouses customers may choose on the other side: 0 of all customers, 1 only of their own. */
  KC0022: '',
  /** Where a shop stands on its transfer requests: 0 it gets the goods, 1 it gives them. */
  KC0023: '',
  /** Where a shop stands on its transfers: 0 it sends, 1 it receives. */
  KC0025: '',
  /** 1: shops may choose warehouses of any kind of shop on the other side, else only of their own kind. */
  KC0042: '',
  /** How strictly a transfer follows its request: 0 no other goods and no more than is open, 1 any quantity, 2 any goods. */
  KC0043: '',
  /** 0: goods outside a stocktaking order's conditions are counted too. */
  KC0059: '',
  /** 1: an order may be packed with goods missing, after a confirmation. */
  KC0062: '',
  /** 1: the organisation follows the chosen warehouse; 0: it is chosen first and limits the warehouses. */
  KC0072: '',
  /** 1: goods that are no longer in use are counted too. */
  KC0080: '',
  /** Unknown: transfers out read it, nothing uses it. */
  KC0083: '',

  // Settlement with franchisees, and wholesale.
  /** Not 0: goods without a supply price aren't sold. */
  SC0002: '',
  /** 0: wholesale checks the stock at shipping, else at ordering (direct sales at shipping). 1: orders need a warehouse. */
  Sale0002: '',
  /** Code of the account (账户) that new wholesale bills begin with, where Sale0009 is 1. */
  Sale0004: '',
  /** 1: new wholesale orders and returns need such an account. */
  Sale0009: '',
  /** 1: a wholesale line's discount may be above 1, except on changes of an order. */
  Sale0014: '',
  /** 1: what was picked for a customer is counted again before it leaves. */
  Sale0025: '',
  /** 1: that second count must equal the first, else it may be less. */
  Sale0026: '',

  // Settings of the organisation for all its tills. Those of a shop come with the till's sign-in.
  /** 1 or 3: shops see the stock of neighbouring ones. */
  SD0008: '',
  /** 0: tills ask the member system; else they have none. 3: fans' coupons are written off by phone number. */
  SD0012: '',
  /** What members pay: 0 a price reduced by their grade, 1 and 2 separate member prices from the back end. */
  SD0041: '',
  /** 1: goods aren't sold before their listing day. */
  SD0050: '',
  /**
   * 1: goods are returned with their gifts. Else, and in orders with packages or gift coupons, the back end's marks
   * decide.
   */
  SD0072: '',
  /** Not 0: limits on how many pieces a customer may buy apply, and so do plans for goods at the regular price. */
  SD0093: '',
  /** 1: the salesperson of an order on hold is looked for in the whole organisation, else among the shop's own people. */
  SD0116: '',
  /** Not 0: if more may be sold than is in stock (SD0010), the cashier is warned. */
  SD0157: '',
  /** Not 0: tills print kitchen tickets and labels of orders. */
  SD0163: '',
  /** Most digits of a quantity typed at the till; 2 without a value. */
  SD0175: '',
  /** Which stock counts for tills; sent unchanged with their stock requests (`soureType`). */
  SD0201: '',

  // Settings of a shop that its organisation may have, too.
  /** The small ticket's number, where the shop has no rule: 1 no sale has one, 2 a return keeps the sale's. */
  SD0019: '',
  /** For how many days sold goods can be returned, where the shop has no rule. */
  SD0036: '',
  /** For how many days goods of a group's sale can be returned, where the shop has no rule. */
  SD0037: '',
  /** Whether a wallet's payment may be entered by hand (2), where the shop has no rule. */
  SD0044: '',
  /** 2: shops accept returns of goods that their owner's other shops have sold, where the shop has no rule. */
  SD0078: '',
  /** How a late return is applied for, where the shop has no rule; 0 not at all. */
  SD0176: '',
  /** How many characters are cut off the front of a gift card's code that isn't found, where the shop has no value. */
  SD0070: '',
  /** How many are cut off the end of such a code, where the shop has no value. */
  SD0071: '',
  /** Any value: the codes of sold pieces aren't checked before settling, where the shop has no value. */
  SD0075: '',
  /** 0: points can't pay more than the sale costs, and the till offers to reduce them, where the shop has no value. */
  SD0173: '',
  /** 0: the till doesn't ask for a member before a sale, where the shop has no value. */
  SD0182: '',
  /** 0: a sale whose coupons have expired can't be returned, where the shop has no value. */
  SD0195: '',

  // Decimals, codes, batches, and who may change what.
  /** 1: the price inquiry names the sizes on sale. */
  SYS095: '',
  /** Decimals of quantities. */
  Sys0001: '',
  /** Decimals of discounts. */
  Sys0002: '',
  /** Decimals of unit prices. */
  Sys0003: '',
  /** Decimals of settlement prices; in wholesale only where the customer's bank has none. */
  Sys0004: '',
  /** Decimals of amounts at unit prices, on transfers and requests. */
  Sys0005: '',
  /** Decimals of settlement amounts; in wholesale only where the customer's bank has none. */
  Sys0006: '',
  /**
   * 1: surplus decimals are cut off. Otherwise the number is rounded up if the first of them is at least this value
   * less 1 (6: from 5 on).
   */
  Sys0009: '',
  /** Most digits of a quantity before the point; without a value 6 in purchasing, 9 in wholesale. */
  Sys0011: '',
  /** 1: the chain has codes of single pieces. */
  Sys0025: '',
  /** 1: goods with such codes are only scanned, piece by piece; else a quantity may be typed too. */
  Sys0026: '',
  /** Shortest length of a piece's code. */
  Sys0027: '',
  /** So many characters at the end of a piece's code are its serial; before them stands the barcode. */
  Sys0028: '',
  /** So many characters at the end of a code are its batch. */
  Sys0035: '',
  /** Shortest length of a code with a batch. */
  Sys0036: '',
  /** 1: users of shops don't see a bill's organisation; in to-dos the office sees it too. */
  Sys0037: '',
  /** 0: pieces' codes are looked up in the list on the device, else taken apart (Sys0028). 1: tills don't check them. */
  Sys0082: '',
  /** Who may change a saved bill: 0 everybody, 1 who made it, 2 the office too. */
  Sys0084: '',
  /** Ids of the goods' properties that the scan page shows. */
  Sys0105: '',
  /** Fewest characters of a product code to search the stock by; 2 without a value. */
  Sys0107: '',
  /** 1: the chain has batches. */
  Sys_batchmanagement: '',
}

export type ParameterCode = keyof typeof settings
export const paraCodes = Object.keys(settings) as ParameterCode[]
/** The values by code. Where the chain has set none, the page's defaults apply. */
export type Parameters = Partial<typeof settings>

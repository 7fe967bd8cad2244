import type { World } from '../world'
import { codeRules } from '../world/goods'

/** The retailer's settings. A list is a parameter with several values. */
const settings = (): Record<string, string | string[]> => ({
  ...codeRules,
  // Decimals of quantities, discounts, prices and amounts, and how they are rounded.
  Sys0001: '0',
  Sys0002: '2',
  Sys0003: '2',
  Sys0004: '2',
  Sys0005: '2',
  Sys0006: '2',
  Sys0009: '6',
  Sys0011: '10',
  Sys0037: '0',
  // Store users change their own bills only, the others everybody's.
  Sys0084: '2',
  // The goods' property that the scan page shows: the season.
  Sys0105: ['1'],
  // The price inquiry names the sizes on sale.
  SYS095: '1',
  // Wholesale: stock is checked when goods are shipped, not when they are ordered; no bill needs an account, no
  // discount is above 1.
  Sale0002: '0',
  Sale0004: 'ZH1',
  Sale0009: '0',
  Sale0014: '0',
  // A second user counts the picked goods again before they leave; the count may be lower.
  Sale0025: '1',
  Sale0026: '0',

  // Goods that are not in stock can't leave.
  KC0004: '0',
  // Arriving goods must be counted; the quantities of the sending side aren't taken over.
  KC0011: '3',
  // Customers change the other side's organisation, and see the other customers' warehouses.
  KC0022: '0',
  // A shop's requests ask for goods (1: give them back), its transfers send them (1: receive them).
  KC0023: '0',
  KC0025: '0',
  KC0042: '0',
  // A transfer only contains goods that are still open on its request.
  KC0043: '0',
  // Only goods within an order's conditions are counted.
  KC0059: '1',
  // The organisation follows the warehouse.
  KC0072: '1',
  // Stocktaking leaves out goods that are no longer sold.
  KC0080: '0',
  KC0083: '0',
  // A completed review of an online order sends it.
  DS0001: '1',
  // How often, in minutes, the till loads what waits for its cashier.
  DS0021: '5',
  // The first digits of one wallet's codes.
  FP0002: '25,26,27,28,29,30',
  // Shops see each other's stock.
  SD0008: '1',
  SD0085: '1',
  SD0086: '1',
  // An order on hold keeps its salesperson, even one who has moved to another shop.
  SD0116: '1',
  // The accounts of props and of materials, and those of a customer who leaves: deposit, special funds, goods. What is sent is audited by a person.
  DZ00001: ['ZH3'],
  DZ00010: ['ZH3', 'ZH4'],
  DZ00005: 'ZH6',
  DZ00006: 'ZH5',
  DZ00007: 'ZH1',
  DZ00011: '0',
  // The online mall, and this chain's shop in it.
  Guide015: 'https://mall.demo.test/goods',
  Guide0151: '88',

  // The tills. A missing setting is off.
  // Lines and orders are rounded to the cent, to the nearest.
  SD0025: '0',
  SD0028: '2',
  SD0026: '0',
  SD0027: '2',
  // Goods that are out of stock can't be sold, and goods on hold count as sold.
  SD0010: '0',
  SD0011: '1',
  // Users with the right may type another price.
  SD0030: '2',
  // Orders on hold wait for a week, and the kitchen may begin on them at once.
  SD0018: '7',
  SD0122: '1',
  // The plans of the price system apply.
  SD0043: '1',
  // There is a member system with member prices. The cashier chooses how members identify themselves.
  SD0012: '0',
  SD0041: '1',
  SD0042: '0',
  Member004: '0',
  // Members can pay with points, which are held until the sale is paid.
  SD0029: '1',
  SD0077: '1',
  // Coupons of a returned order can pay for the exchanged goods.
  SD0045: '1',
  // Which goods are shopping bags: one of canvas, and one that this shop doesn't have.
  SD0090: ['6901234500987', '6901234509997'],
  // At most 999 pieces in a line.
  SD0175: '3',
  // Further pieces keep their line's promotion. If the first piece has several, the cashier chooses.
  SD0058: '0',
  // Lines show the other sizes in stock.
  SD0127: '1',
  // Amounts are paid to the cent.
  SD0087: '2',
  // Goods can be returned within a month; later the office must agree.
  SD0036: '30',
  SD0037: '7',
  SD0176: '1',
  // Shops of the same owner accept each other's returns.
  SD0078: '2',
  // Counters print kitchen tickets and labels.
  SD0163: '1',
})

/** The settings by code. Users who sign in after a value was changed here work with the new value. */
export const parameters = (world: Pick<World, 'keep'>) => world.keep('parameters', settings)

/** Whether pieces with unique codes only move by these codes, and goods with batches by their batches. */
export const hasStrictCodes = (world: Pick<World, 'keep'>) =>
  parameters(world).Sys0025 === '1' && parameters(world).Sys0026 === '1'
export const areInBatches = (world: Pick<World, 'keep'>) => parameters(world).Sys_batchmanagement === '1'

/** Whether bills may take more than the stock has. */
export const mayBeShort = (world: World) => parameters(world).KC0004 === '1'

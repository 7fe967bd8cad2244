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
  // Wholesale: stock is looked at when goods are shipped, not when they are ordered; no bill needs an account, no discount is above 1.
  Sale0002: '0',
  Sale0004: 'ZH1',
  Sale0009: '0',
  Sale0014: '0',
  // What one has picked another counts again before it leaves; it may be less.
  Sale0025: '1',
  Sale0026: '0',

  // No goods leave that are not there.
  KC0004: '0',
  // What arrives is counted; nothing is taken over from the sending side.
  KC0011: '3',
  // Customers change the other side's organisation, and see the other customers' warehouses.
  KC0022: '0',
  // A shop's requests ask for goods (1: give them back), its transfers send them (1: receive them).
  KC0023: '0',
  KC0025: '0',
  KC0042: '0',
  // A transfer takes from its request what is open, and nothing else.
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
  // Every so many minutes the till asks what waits for its cashier.
  DS0021: '5',
  // With which digits the codes of one wallet begin.
  FP0002: '25,26,27,28,29,30',
  // Shops see what lies in the others.
  SD0008: '1',
  SD0085: '1',
  SD0086: '1',
  // An order on hold keeps a salesperson who works in another shop by now.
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
})

/** By code. Change a value here and everybody who signs in afterwards works by it. */
export const parameters = (world: Pick<World, 'keep'>) => world.keep('parameters', settings)

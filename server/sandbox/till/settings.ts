import { parameters } from '../engine/parameters'
import type { World } from '../world'

/** The settings of the tills. Those that are missing here are off. */
const settings: Record<string, string> = {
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
  SD0037: '30',
  SD0176: '1',
  // Shops of the same owner accept each other's returns.
  SD0078: '2',
  // Counters print kitchen tickets and labels.
  SD0163: '1',
}

interface Entry {
  paraCode: string
  paraValue: string
  /** Replaces the value between two times. */
  tempPara: string
  effectivestart: string
  effectiveend: string
  paraConfigValues: { paraValue: string }[]
  paraTmpconfigValues: { paraValue: string }[]
}

/** During last week's sale these shops could sell beyond their stock. */
const lastWeek: Record<string, Partial<Entry>> = {
  SD0010: {
    tempPara: '1',
    effectivestart: new Date(Date.now() - 9 * 86_400_000).toISOString(),
    effectiveend: new Date(Date.now() - 2 * 86_400_000).toISOString(),
  },
}

/** The till's parameters by code. A changed value applies to users who sign in afterwards. */
export const tillSettings = (world: Pick<World, 'keep'>) => world.keep('tillSettings', () => ({ ...settings }))

export function tillParameters(world: World): Record<string, Entry> {
  const all = Object.entries({ ...parameters(world), ...tillSettings(world) })
  return Object.fromEntries(
    all.map(([paraCode, value]) => {
      const values = [value].flat().map((paraValue) => ({ paraValue }))
      const entry: Entry = {
        paraCode,
        paraValue: values.map((one) => one.paraValue).join(','),
        tempPara: '',
        effectivestart: '',
        effectiveend: '',
        paraConfigValues: values,
        paraTmpconfigValues: [],
      }
      return [paraCode, { ...entry, ...lastWeek[paraCode] }]
    }),
  )
}

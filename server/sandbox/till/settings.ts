import { parameters } from '../engine/parameters'
import type { World } from '../world'

/** How the shops sell. What isn't here is off. */
const settings: Record<string, string> = {
  // Lines and orders are rounded to the cent, to the nearest.
  SD0025: '0',
  SD0028: '2',
  SD0026: '0',
  SD0027: '2',
  // Nothing is sold that isn't there, and what is on hold counts as sold.
  SD0010: '0',
  SD0011: '1',
  // Whoever has the right may type another price.
  SD0030: '2',
  // Orders on hold wait for a week, and the kitchen may begin on them at once.
  SD0018: '7',
  SD0122: '1',
  // The price system's plans hold.
  SD0043: '1',
  // There is a member system; members have prices of their own, and prove themselves as the cashier chooses.
  SD0012: '0',
  SD0041: '1',
  SD0042: '0',
  Member004: '0',
  // Points pay, and what a member uses is held until the sale is paid.
  SD0029: '1',
  SD0077: '1',
  // Coupons of an order that comes back can pay for what is taken instead.
  SD0045: '1',
  // A line counts at most 999 pieces.
  SD0175: '3',
  // A piece is sold with the promotion that its line has already; of several for the first piece the cashier chooses.
  SD0058: '0',
  // A line says which other sizes there are.
  SD0127: '1',
  // Money is taken to the cent.
  SD0087: '2',
  // Goods come back within a month; later the office must agree.
  SD0036: '30',
  SD0037: '30',
  SD0176: '1',
  // Shops of one owner take each other's goods back.
  SD0078: '2',
  // Counters print kitchen tickets and labels.
  SD0163: '1',
}

interface Entry {
  paraCode: string
  paraValue: string
  /** Holds in place of the value between two times. */
  tempPara: string
  effectivestart: string
  effectiveend: string
  paraConfigValues: { paraValue: string }[]
  paraTmpconfigValues: { paraValue: string }[]
}

/** Last week's sale let its shops sell beyond their stock. It is over. */
const lastWeek: Record<string, Partial<Entry>> = {
  SD0010: {
    tempPara: '1',
    effectivestart: new Date(Date.now() - 9 * 86_400_000).toISOString(),
    effectiveend: new Date(Date.now() - 2 * 86_400_000).toISOString(),
  },
}

/** The till's parameters, by code. Change a value here and whoever signs in to a till afterwards works by it. */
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

import { AMONTDECIMAL } from '../../../src/common/money'
import { parameters } from '../engine/parameters'
import type { World } from '../world'

/** An amount of a line as the chain's tills round it. */
export function roundLineAmount(world: World, amount: number) {
  const { SD0025, SD0028 } = parameters(world)
  return Number(AMONTDECIMAL(amount, Number(SD0028), Number(SD0025)))
}

/** The smallest step between two amounts of a line. Rounding changes no amount by more than this. */
export const lineStep = (world: World) => 10 ** -Number(parameters(world).SD0028)

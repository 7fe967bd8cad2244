import { next } from '../engine/bills'
import { refuse } from '../service'
import type { World } from '../world'
import { goods } from '../world/goods'

/** A place on a shelf of a warehouse. */
export interface StorageLocation {
  id: number
  locationCode: string
  stockId: number
}

interface Binding {
  id: number
  locationId: number
  stockId: number
  skuId: number
  /** The first place to look for the goods. */
  isMain: boolean
}

const shelves = ['A', 'B', 'C'].flatMap((shelf) =>
  Array.from({ length: 12 }, (_, row) =>
    [10, 1, 2].map((place) => `${shelf}-${String(row + 1).padStart(2, '0')}-${place}`),
  ).flat(),
)
const withLocations = [20, 21, 22, 23]

export const storageLocations = (world: Pick<World, 'keep'>) =>
  world.keep('storageLocations', () =>
    withLocations.flatMap((stockId, at) =>
      shelves.map((locationCode, index): StorageLocation => ({
        id: 9001 + at * shelves.length + index,
        locationCode,
        stockId,
      })),
    ),
  )

/** Most goods have a place; some have two, some none. */
export const locationBindings = (world: Pick<World, 'keep'>) =>
  world.keep('locationBindings', () => {
    const codesOf = (skuId: number) =>
      Array.from(
        { length: skuId % 3 },
        (_, index) => `${'ABC'[skuId % 3]}-${String((skuId % 12) + 1).padStart(2, '0')}-${index + 1}`,
      )
    return withLocations.flatMap((stockId) =>
      goods(world).skus.flatMap(({ skuId }) =>
        codesOf(skuId).map((code, index): Binding => ({
          id: next(world, 'binding', 80_001),
          skuId,
          stockId,
          isMain: !index,
          locationId: storageLocations(world).find(
            (location) => location.stockId === stockId && location.locationCode === code,
          )!.id,
        })),
      ),
    )
  })

export const locationOf = (world: Pick<World, 'keep'>, id: number) =>
  storageLocations(world).find((location) => location.id === id) ?? refuse('储位不存在')

/** The places of goods in a warehouse. */
export const locationsOf = (world: Pick<World, 'keep'>, skuId: number, stockId: number) =>
  locationBindings(world)
    .filter((binding) => binding.skuId === skuId && binding.stockId === stockId)
    .map(({ locationId }) => ({ locationName: locationOf(world, locationId).locationCode }))

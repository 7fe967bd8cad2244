import { stored } from '@/platform'
import { kept } from '@/store'

interface Warehouses {
  id: number[]
  name: string
}

/** The warehouses that the user last searched, by scope, and whether for all sizes. Other users don't get these values. */
const stockCache = stored<{ userId: number } & Partial<Record<`tab${number}`, Warehouses>>>('avaInvRepStockCache', {
  in: 'local',
  until: 'removed',
})
const fullSizeCache = stored<{ userId: number; checked: boolean }>('avaInvFullSizeQueryCache', {
  in: 'local',
  until: 'removed',
})

const userId = () => Number(kept.userId.get())
const ifOwn = <T extends { userId: number }>(found?: T) => (Number(found?.userId) === userId() ? found : undefined)

export const lastWarehouses = (scope: number) => ifOwn(stockCache.get())?.[`tab${scope}`]
export const keepWarehouses = (scope: number, chosen: Warehouses) =>
  stockCache.set({ ...ifOwn(stockCache.get()), userId: userId(), [`tab${scope}`]: chosen })
export const asksAllSizes = () => !!ifOwn(fullSizeCache.get())?.checked
export const keepAllSizes = (checked: boolean) => fullSizeCache.set({ userId: userId(), checked })

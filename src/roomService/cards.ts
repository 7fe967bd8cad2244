import { loadModuleTree, type ModuleNode } from '@/components/moduleTree'

export const roomFunctions = ['stockPrepOrder', 'replenishmentList', 'returnStockOrder'] as const
export type RoomFunction = (typeof roomFunctions)[number]

/** What the user's module tree grants: the codes right below the machines, or below their group. */
export function grantedIn(tree: ModuleNode[]): RoomFunction[] {
  const below = tree.find(({ moduleCode }) => moduleCode === 'APP-SmartVendingMachine')?.childNodes ?? []
  const codes = (below.find(({ moduleCode }) => moduleCode === 'roommag')?.childNodes ?? below).map(
    ({ moduleCode }) => moduleCode,
  )
  return roomFunctions.filter((code) => codes.includes(code))
}
export const loadGranted = async () => grantedIn(await loadModuleTree())

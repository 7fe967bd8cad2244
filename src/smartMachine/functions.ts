import { loadModuleTree, type ModuleNode } from '@/components/moduleTree'

export const machineFunctions = ['stockPrepOrder', 'replenishmentList', 'returnStockOrder'] as const
export type MachineFunction = (typeof machineFunctions)[number]

/** The functions that the user may use: the codes directly below the machines' module, or below its group. */
function grantedIn(tree: ModuleNode[]): MachineFunction[] {
  const below = tree.find(({ moduleCode }) => moduleCode === 'APP-SmartVendingMachine')?.childNodes ?? []
  const codes = (below.find(({ moduleCode }) => moduleCode === 'roommag')?.childNodes ?? below).map(
    ({ moduleCode }) => moduleCode,
  )
  return machineFunctions.filter((code) => codes.includes(code))
}
export const loadGrantedFunctions = async () => grantedIn(await loadModuleTree())

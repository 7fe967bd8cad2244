import { call, rowsFrom, ServerError, type Text, type Answer } from '@/api'
import type { Entry } from './openEntry'

/** A node of the user's menu: a system at the top, a function at the end. */
export interface ModuleNode extends Entry {
  id: number
  moduleCode: string
  moduleName: string
  systemId: number
  childNodes?: ModuleNode[] | null
}

/** A function on the home page of a sub-app that has names and an order of its own. */
export interface HomeTile {
  moduleCode: string
  name: Text
  /** The address of the page to open, where it isn't the page of `moduleCode`. */
  address?: string
}

/**
 * The user's menu. Without a network the last stored one is used, whichever page loaded it; `meanwhile` gets the stored
 * one at once. `ofLauncher` is for the launcher alone: its menu may lack functions of other sub-apps.
 */
export async function loadModuleTree(
  meanwhile?: (known: ModuleNode[]) => void,
  { ofLauncher }: { ofLauncher?: boolean } = {},
) {
  const query = { IsApp: 2, IsMapCommonFunction: ofLauncher }
  const options = {
    unwrap: 'body',
    lastKnown: { IsApp: 2 },
    quiet: true,
    timeout: 15_000,
    meanwhile: (known: Answer<ModuleNode[]>) => meanwhile?.(rowsFrom(known)),
  } as const
  const tree = await call.get<ModuleNode[]>('basicPort', 'ModuleManagement/GetModulesTree', query, options)
  if (!Array.isArray(tree)) throw new ServerError('菜单加载失败')
  return tree
}

/** All functions below a node; a node without children is a function itself. */
export const functionsOf = (node: ModuleNode): ModuleNode[] =>
  node.childNodes?.length ? node.childNodes.flatMap(functionsOf) : [node]

/** Whether the user has a function in any menu: an address, or a button that leads there, must not open more than the menus do. */
export async function hasModule(code: string) {
  const isIn = ({ moduleCode, url, childNodes }: ModuleNode): boolean =>
    [moduleCode, url].includes(code) || !!childNodes?.some(isIn)
  return (await loadModuleTree()).some(isIn)
}

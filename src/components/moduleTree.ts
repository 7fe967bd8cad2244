import { call, ServerError, type Text } from '@/api'
import type { Entry } from './openEntry'

/** A node of the user's module tree: a system at its top, a function where nothing stands below. */
export interface ModuleNode extends Entry {
  id: number
  moduleCode: string
  moduleName: string
  systemId: number
  childNodes?: ModuleNode[] | null
}

/** A function of a sub-app whose home has names and an order of its own. */
export interface HomeTile {
  moduleCode: string
  name: Text
  /** Where it opens another page than its code does. */
  address?: string
}

/**
 * What the user may use in the app. Without a network the last known tree serves; `meanwhile` has it at once. The chain's
 * menus are measured by the whole tree.
 */
export async function loadModuleTree(meanwhile?: (known: ModuleNode[]) => void, { isWhole = false } = {}) {
  const query = { IsApp: 2, IsMapCommonFunction: !isWhole }
  const options = { unwrap: 'body', lastKnown: true, quiet: true, timeout: 15_000, meanwhile } as const
  const tree = await call.get<ModuleNode[]>('basicPort', 'ModuleManagement/GetModulesTree', query, options)
  if (!Array.isArray(tree)) throw new ServerError('菜单加载失败')
  return tree
}

/** The functions below a node, at any depth; a node without children is one itself. */
export const functionsOf = (node: ModuleNode): ModuleNode[] =>
  node.childNodes?.length ? node.childNodes.flatMap(functionsOf) : [node]

import { refuse, type Request } from '../service'
import { moduleTree, type Module } from '../world/modules'

type Asked = Pick<Request, 'user' | 'world'>

/** The systems that the user may use, without the functions that are kept from this user. */
export function menusOf({ user, world }: Asked): Module[] {
  const allowedModules = (nodes: Module[]): Module[] =>
    nodes
      .filter(({ moduleCode }) => !user.without?.includes(moduleCode))
      .map((node) => ({ ...node, childNodes: allowedModules(node.childNodes) }))
  const extraModules = (nodes: Module[]): Module[] =>
    nodes
      .map((node) => ({ ...node, childNodes: extraModules(node.childNodes) }))
      .filter(({ moduleCode, childNodes }) => childNodes.length || user.alsoFinds?.includes(moduleCode))
  return world
    .keep('modules', moduleTree)
    .flatMap((system) =>
      (user.onlySystems?.includes(system.systemId) ?? true) ? allowedModules([system]) : extraModules([system]),
    )
}

export const withAllBelow = (nodes: Module[]): Module[] =>
  nodes.flatMap((node) => [node, ...withAllBelow(node.childNodes)])

/** Whether the user has one of these functions in the menu. Others can't be opened by their address either. */
export const finds = (request: Asked, codes: readonly string[]) =>
  withAllBelow(menusOf(request)).some(({ moduleCode }) => codes.includes(moduleCode))

export function mustHaveMenu(request: Asked, code: string) {
  if (!finds(request, [code])) refuse('您没有查看权限')
}

import { refuse, type Request } from '../service'
import { moduleTree, type Module } from '../world/modules'

type Asked = Pick<Request, 'user' | 'world'>

/** A user finds his own systems alone, and in them what isn't kept from him. */
export function menusOf({ user, world }: Asked): Module[] {
  const his = (nodes: Module[]): Module[] =>
    nodes
      .filter(({ moduleCode }) => !user.without?.includes(moduleCode))
      .map((node) => ({ ...node, childNodes: his(node.childNodes) }))
  const named = (nodes: Module[]): Module[] =>
    nodes
      .map((node) => ({ ...node, childNodes: named(node.childNodes) }))
      .filter(({ moduleCode, childNodes }) => childNodes.length || user.alsoFinds?.includes(moduleCode))
  return world
    .keep('modules', moduleTree)
    .flatMap((system) => ((user.onlySystems?.includes(system.systemId) ?? true) ? his([system]) : named([system])))
}

export const withAllBelow = (nodes: Module[]): Module[] =>
  nodes.flatMap((node) => [node, ...withAllBelow(node.childNodes)])

/** Whether somebody finds one of these functions, whatever address he types. */
export const finds = (asked: Asked, codes: readonly string[]) =>
  withAllBelow(menusOf(asked)).some(({ moduleCode }) => codes.includes(moduleCode))

export function mustFind(asked: Asked, code: string) {
  if (!finds(asked, [code])) refuse('您没有查看权限')
}

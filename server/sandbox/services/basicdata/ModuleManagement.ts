import { webPageOf } from '../../chain/menus'
import { rightsOf } from '../../engine/rights'
import { Plain, service, type Request } from '../../service'
import { tillRights } from '../../till/rights'
import { moduleTree, type Module } from '../../world/modules'

/** A user finds his own systems alone, and in them what isn't kept from him. */
function treeOf({ user, world, origin }: Pick<Request, 'user' | 'world' | 'origin'>) {
  const his = (nodes: Module[]): Module[] =>
    nodes
      .filter(({ moduleCode }) => !user.without?.includes(moduleCode))
      .map((node) => ({ ...node, ...webPageOf(node.moduleCode, origin), childNodes: his(node.childNodes) }))
  return his(world.keep('modules', moduleTree).filter(({ systemId }) => user.onlySystems?.includes(systemId) ?? true))
}
const withAllBelow = (nodes: Module[]): Module[] => nodes.flatMap((node) => [node, ...withAllBelow(node.childNodes)])

export default service({
  GetModulesTree: (request) => new Plain(treeOf(request)),
  GetButtonPermission: ({ input, user }) => ({
    ...rightsOf(user, input.url),
    ...(['MPOS', 'POSCashRegister'].includes(input.url) && tillRights(user)),
    ...(input.url === 'shop' && { Attachment: true }),
    ...(input.url === 'appPersonal' && { Edit: true, Delete: true, addAddressLocation: true }),
  }),
  /** Which of these functions the user may open. */
  QueryBrowse(request) {
    const known = new Set(withAllBelow(treeOf(request)).map((node) => node.id))
    return (request.body as number[]).filter((id) => known.has(id))
  },
})

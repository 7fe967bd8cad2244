import { rightsOf } from '../../engine/rights'
import { Plain, service, type Request } from '../../service'
import { tillRights } from '../../till/rights'
import { moduleTree, type Module } from '../../world/modules'

const treeOf = (world: Request['world']) => world.keep('modules', moduleTree)
const withAllBelow = (nodes: Module[]): Module[] => nodes.flatMap((node) => [node, ...withAllBelow(node.childNodes)])

export default service({
  GetModulesTree: ({ user, world }) => new Plain(treeOf(world).filter(({ systemId }) => user.onlySystems?.includes(systemId) ?? true)),
  GetButtonPermission: ({ input, user }) => ({ ...rightsOf(user, input.url), ...(['MPOS', 'POSCashRegister'].includes(input.url) && tillRights(user)),
    ...(input.url === 'appPersonal' && { Edit: true, Delete: true, addAddressLocation: true }),
  }),
  /** Which of these functions the user may open. */
  QueryBrowse({ body, world }) {
    const known = new Set(withAllBelow(treeOf(world)).map((node) => node.id))
    return (body as number[]).filter((id) => known.has(id))
  },
})

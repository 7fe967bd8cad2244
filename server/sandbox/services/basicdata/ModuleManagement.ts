import { webPageOf } from '../../chain/menus'
import { menusOf, withAllBelow } from '../../engine/menus'
import { listedRights } from '../../engine/rights'
import { Plain, service, type Request } from '../../service'
import { tillRights } from '../../till/rights'
import type { Module } from '../../world/modules'

/** A user's menus, with the web pages that some of them open. */
function treeOf(request: Pick<Request, 'user' | 'world' | 'origin'>) {
  const withWebPages = (nodes: Module[]): Module[] =>
    nodes.map((node) => ({
      ...node,
      ...webPageOf(node.moduleCode, request.origin),
      childNodes: withWebPages(node.childNodes),
    }))
  return withWebPages(menusOf(request))
}

export default service('everybody', {
  /** The launcher doesn't need the functions of BI, because those are reports, which BI shows itself. */
  GetModulesTree(request) {
    const tree = treeOf(request)
    const ofLauncher = String(request.input.IsMapCommonFunction) === 'true'
    return new Plain(
      ofLauncher ? tree.map((node) => (node.moduleCode === 'APPBI' ? { ...node, childNodes: [] } : node)) : tree,
    )
  },
  GetButtonPermission: ({ input, user }) => ({
    ...listedRights(user, input.url),
    ...(['MPOS', 'POSCashRegister'].includes(input.url) && tillRights(user)),
    ...(input.url === 'shop' && { Attachment: true }),
    ...(input.url === 'appPersonal' && { Edit: true, Delete: true, addAddressLocation: true }),
  }),
  /** Which of these functions the user may open. */
  QueryBrowse(request) {
    const known = new Set(withAllBelow(menusOf(request)).map((node) => node.id))
    return (request.body as number[]).filter((id) => known.has(id))
  },
})

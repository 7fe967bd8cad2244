import { areas, type Area } from '../../world/branches'
import { service } from '../../service'

/** Reports read the name from another field. */
const asNode = ({ id, name }: Area) => ({ id, name, areaName: name, areaCode: `Q${id}` })

/** The tree of business areas. */
export default service('everybody', {
  GetTreeByOuId: ({ input }) => {
    const treeBelow = (parentId: number): object[] =>
      areas
        .filter((area) => area.parentId === parentId)
        .map((area) => ({ ...asNode(area), childItems: treeBelow(area.id) }))
    const text = String(input.searchKey ?? input.name ?? '').trim()
    return text
      ? areas.filter(({ name }) => name.includes(text)).map((area) => ({ ...asNode(area), childItems: [] }))
      : treeBelow(0)
  },
  GetAllAdareaByOuid: ({ input }) => areas.filter(({ parentId }) => parentId === Number(input.parentId)).map(asNode),
})

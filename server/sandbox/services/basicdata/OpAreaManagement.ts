import { areas, type Area } from '../../world/branches'
import { service } from '../../service'

/** Reports know its name by another field. */
const asNode = ({ id, name }: Area) => ({ id, name, areaName: name, areaCode: `Q${id}` })

/** The business areas below each other. */
export default service('everybody', {
  GetTreeByOuId: ({ input }) => {
    const below = (parentId: number): object[] =>
      areas
        .filter((area) => area.parentId === parentId)
        .map((area) => ({ ...asNode(area), childItems: below(area.id) }))
    const text = String(input.searchKey ?? input.name ?? '').trim()
    return text
      ? areas.filter(({ name }) => name.includes(text)).map((area) => ({ ...asNode(area), childItems: [] }))
      : below(0)
  },
  GetAllAdareaByOuid: ({ input }) => areas.filter(({ parentId }) => parentId === Number(input.parentId)).map(asNode),
})

import { areas } from '../../book/shops'
import { service } from '../../service'

/** The business areas below each other. */
export default service({
  GetTreeByOuId: ({ input }) => {
    const below = (parentId: number): object[] => areas.filter((area) => area.parentId === parentId).map(({ id, name }) => ({ id, areaName: name, areaCode: `Q${id}`, childItems: below(id) }))
    const text = String(input.searchKey ?? '').trim()
    return text ? areas.filter(({ name }) => name.includes(text)).map(({ id, name }) => ({ id, areaName: name, areaCode: `Q${id}`, childItems: [] })) : below(0)
  },
})

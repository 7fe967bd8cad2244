import { categoryBook, dictionaryCalls, entriesOf, type Entry } from '../../masterData/dictionaries'
import { Plain, service } from '../../service'
import { supplyCategories } from '../../world/shopEquipment'

const isBelow = (parent: unknown) => (category: object) =>
  Number((category as Entry).categoryParentid) === Number(parent)
const treeBelow = (all: Entry[], parent: number): object[] =>
  all.filter(isBelow(parent)).map((category) => ({ ...category, childNodes: treeBelow(all, category.id) }))

export default service('everybody', {
  GetListByCondition: (request) =>
    entriesOf(categoryBook, request, { categoryId: (category, parent) => isBelow(parent)(category) }),
  /** The categories below one root, which means all goods. */
  GetCategoryTree: ({ world }) =>
    new Plain([{ id: 0, categoryName: '全部商品', childNodes: treeBelow(categoryBook.rows(world), 0) }]),
  /** Supplies for shops have their own category trees. */
  SearchTree: ({ input }) => supplyCategories.filter(({ categoryCode }) => categoryCode === input.categoryCode),
  ...dictionaryCalls(categoryBook),
})

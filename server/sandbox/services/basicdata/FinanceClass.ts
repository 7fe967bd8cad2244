import { among, fitting, like } from '../../engine/list'
import { paged, service, type Fields } from '../../service'

const classes = ['批发账户', '外贸账户', '道具账户', '物料账户', '专款账户', '保证金账户'].map((name, index) => ({
  id: 901 + index,
  code: `ZH${index + 1}`,
  name,
  fclassCode: `ZH${index + 1}`,
  fclassName: name,
}))
const list = (input: Fields) =>
  paged(
    fitting(classes, input, {
      searchKey: like('code', 'name'),
      fclassCode: like('fclassCode'),
      fclassCodes: among('fclassCode'),
      fclassName: like('fclassName'),
    }),
    input,
  )

export default service('everybody', {
  GetAll: ({ input }) => list(input),
  GetFinances: ({ input }) => list(input),
  GetFinanceClasssForBasPara: ({ input }) => list(input),
})

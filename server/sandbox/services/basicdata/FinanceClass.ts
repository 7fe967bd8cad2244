import { among, fitting, like } from '../../engine/list'
import { paged, service, type Fields } from '../../service'

/** The first account's code, ZH10, contains the second one's, ZH1, so lists that search for a part find both. */
const names = ['活动账户', '批发账户', '外贸账户', '道具账户', '物料账户', '专款账户', '保证金账户']
const classes = names.map((name, index) => {
  const code = `ZH${index || 10}`
  return { id: 900 + index, code, name, fclassCode: code, fclassName: name }
})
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

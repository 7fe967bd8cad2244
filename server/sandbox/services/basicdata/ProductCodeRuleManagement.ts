import { fitting, like } from '../../engine/list'
import { paged, service } from '../../service'

const rules = [
  { id: 1, ruleCode: 'SP', ruleName: 'SP + 流水号', isSystem: true, status: 1 },
  { id: 2, ruleCode: 'BRAND', ruleName: '品牌 + 流水号', isSystem: false, status: 1 },
]

export default service(['APP-BasicData'], {
  GetAllProductCodeRule: ({ input }) => paged(fitting(rules, input, { searchKey: like('ruleName') }), input),
})

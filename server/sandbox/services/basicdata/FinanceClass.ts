import { fitting, like } from '../../engine/list'
import { paged, service, type Fields } from '../../service'

const classes = ['批发账户', '外贸账户'].map((name, index) => ({ id: 901 + index, code: `ZH${index + 1}`, name, fclassCode: `ZH${index + 1}`, fclassName: name }))
const list = (input: Fields) => paged(fitting(classes, input, { searchKey: like('code', 'name') }), input)

export default service({ GetAll: ({ input }) => list(input), GetFinanceClasssForBasPara: ({ input }) => list(input) })

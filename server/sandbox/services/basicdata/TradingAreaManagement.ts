import { fitting, like } from '../../engine/list'
import { paged, service } from '../../service'

const areas = ['湖滨商圈', '武林商圈', '钱江新城'].map((name, index) => ({
  id: 71 + index,
  code: `SQ${71 + index}`,
  name,
}))

export default service(['APP-StoreTerminal', 'APP-BasicData'], {
  GetAll: ({ input }) => paged(fitting(areas, input, { key: like('code', 'name') }), input),
})

import { fitting, like } from '../../engine/list'
import { paged, service } from '../../service'

const groups = ['总部', '门店', '外部'].map((userGroupName, index) => ({
  id: index + 1,
  userGroupCode: `G${index + 1}`,
  userGroupName,
  status: 1,
}))
export const groupName = (id: unknown) => groups.find((group) => group.id === Number(id))?.userGroupName ?? ''

export default service(['APP-BasicData'], {
  GetAll: ({ input }) => paged(fitting(groups, input, { searchKey: like('userGroupCode', 'userGroupName') }), input),
})

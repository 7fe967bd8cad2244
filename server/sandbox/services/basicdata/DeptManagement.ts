import { service } from '../../service'

const departments = ['运营部', '商品部', '仓储部', '市场部'].map((name, index) => ({ id: 601 + index, name, deptName: name, children: [] }))
export const deptName = (id: unknown) => departments.find((one) => one.id === Number(id))?.name ?? ''

export default service({ GetTree: () => departments })

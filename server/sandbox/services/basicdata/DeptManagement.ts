import { service } from '../../service'

const names = ['运营部', '商品部', '仓储部', '市场部']

export default service({
  GetTree: () => names.map((deptName, index) => ({ id: 601 + index, deptName, deptCode: `BM${601 + index}`, children: [] })),
})

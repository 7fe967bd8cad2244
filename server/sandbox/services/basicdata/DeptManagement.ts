import { service, type Fields } from '../../service'

const dept = (id: number, name: string, children: Fields[] = []): Fields => ({ id, name, children })
const departments = [
  dept(601, '运营部', [dept(605, '华东组'), dept(606, '线上组')]),
  dept(602, '商品部'),
  dept(603, '仓储部', [dept(607, '收货组'), dept(608, '发货组')]),
  dept(604, '市场部'),
]
const withAllBelow = (rows: Fields[]): Fields[] => rows.flatMap((row) => [row, ...withAllBelow(row.children)])
export const deptName = (id: unknown): string =>
  withAllBelow(departments).find((one) => one.id === Number(id))?.name ?? ''

export default service('everybody', { GetTree: () => departments })

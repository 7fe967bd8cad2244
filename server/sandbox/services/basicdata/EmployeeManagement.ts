import { among, fitting, like, pageOf } from '../../engine/list'
import { service } from '../../service'
import { employees } from '../../world/employees'
import { stocks } from '../../world/stocks'

export default service({
  GetAll({ input, world }) {
    const belongs =
      (field: 'shopIds' | 'stockIds' | 'typeIds') =>
      (employee: ReturnType<typeof employees>[number], wanted: unknown) =>
        [wanted].flat().some((id) => employee[field].includes(Number(id)))
    const found = fitting(employees(world), input, {
      employeeName: like('employeeName'), employeeCode: like('employeeCode'), mobile: like('mobile'),
      searchKey: like('employeeName', 'employeeCode'), ouId: among('ouId'),
      shopId: belongs('shopIds'), stockId: belongs('stockIds'), typeId: belongs('typeIds'),
    })
    return pageOf(found, input, ({ shopIds: _shops, stockIds: _stocks, typeIds, ...employee }) => ({ ...employee, typeId: typeIds[0] }))
  },
  /** Who does a kind of work in a shop. */
  GetAllListForSelect({ input, world }) {
    const { shopId = [], typeId } = input.shopEmployeeType ?? {}
    const shopIds = [shopId].flat().map(Number)
    const found = employees(world).filter((employee) => employee.typeIds.includes(Number(typeId)) && (!employee.shopIds.length || employee.shopIds.some((id) => shopIds.includes(id))))
    return found.map(({ id, employeeCode, employeeName }) => ({ id, employeeCode, employeeName }))
  },
  GetLoginUserEmployeeDto: ({ user, world }) => ({
    id: user.employeeId,
    employeeCode: `E${user.employeeId}`,
    employeeName: user.userName,
    employeeStocks: stocks(world).map(({ id, stockName }) => ({ stockId: id, stockId_StockName: stockName })),
  }),
})

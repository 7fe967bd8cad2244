import { service } from '../../service'
import { stocks } from '../../world/stocks'

export default service({
  GetLoginUserEmployeeDto: ({ user, world }) => ({
    id: user.employeeId,
    employeeCode: `E${user.employeeId}`,
    employeeName: user.userName,
    employeeStocks: stocks(world).map(({ id, stockName }) => ({ stockId: id, stockId_StockName: stockName })),
  }),
})

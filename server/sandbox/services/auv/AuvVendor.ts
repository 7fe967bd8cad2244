import { machineRow, machinesOf } from '../../smartMachine/machines'
import { among, fitting, like } from '../../engine/list'
import { machineService } from '../../smartMachine/staff'
import { paged } from '../../service'

export default machineService({
  GetAll({ input, world }) {
    const rows = machinesOf(world).map((machine) => machineRow(world, machine, !!input.isGetProductInfo))
    const found = fitting(rows, input, {
      ouIds: among('ouId'),
      vendorCode: like('vendorCode'),
      stockIds: among('stockId'),
    })
    return paged(
      found.filter((row) => !input.isReplenishment || row.outOfStockGoodsQty > 0),
      input,
    )
  },
  GetDeviceStatistics({ input, world }) {
    const rows = machinesOf(world, input.ouId).map((machine) => machineRow(world, machine, false))
    return {
      totalCount: rows.length,
      abnormalCount: rows.filter(({ connStatus }) => connStatus !== 1).length,
      outOfStockCount: rows.filter((row) => row.outOfStockGoodsQty).length,
    }
  },
})

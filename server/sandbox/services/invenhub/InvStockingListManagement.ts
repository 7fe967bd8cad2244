import { fitting, from, like, until } from '../../engine/list'
import { mustHave } from '../../engine/rights'
import { paged, refuse, type Method } from '../../service'
import { supplyStock } from '../../smartMachine/machines'
import {
  confirm,
  findPreparation,
  headerOf,
  lineOf,
  lineWithMachines,
  machineTotals,
  preparations,
  remove,
  save,
} from '../../smartMachine/preparation'
import { machineService } from '../../smartMachine/staff'

const withRight =
  (action: 'Update' | 'Delete', method: Method): Method =>
  (request) => {
    mustHave(request.user, 'stockPrepOrder', action)
    return method(request)
  }

export default machineService({
  QueryKC0066Param: ({ input, world }) => supplyStock(world, input.ouId),
  QueryStockingList({ input, world }) {
    const rows = preparations(world, (input.outOuId ?? []).map(Number)).map((bill) => headerOf(world, bill))
    return paged(
      fitting(rows, input, { createTimeStart: from('createdTime'), createTimeEnd: until('createdTime') }),
      input,
    )
  },
  QueryStockingListMain: ({ input, world }) => headerOf(world, findPreparation(world, input.id)),
  QueryStockingListDtl({ input, world }) {
    const rows = findPreparation(world, input.id).lines.map((line) => lineOf(world, line))
    return paged(
      fitting(rows, input, {
        productOrSku: like('barCode', 'skuCode'),
        productCode: like('productCode'),
        productName: like('productName'),
      }),
      input,
    )
  },
  UpdateMarst: withRight('Update', ({ input, world }) => save(world, input)),
  ConfirmStockingList: withRight('Update', ({ input, user, world }) => confirm(world, user, input.id)),
  DeleteMarst: withRight('Delete', ({ input, world }) => remove(world, input.id)),
  QueryAuvTitle: ({ input, world }) => machineTotals(world, findPreparation(world, input.id)),
  QueryDtlAuv({ input, world }) {
    const line =
      findPreparation(world, input.id).lines.find(({ id }) => id === Number(input.dtlId)) ?? refuse('备货明细不存在')
    return lineWithMachines(world, line)
  },
})

import { call, showError, useRights } from '@/api'
import { mayBeDone } from '@/changes'
import type { List } from '@/lists'
import { dialogs, toast, withLoading } from '@/platform'
import { usePicks } from '@/select'
import { routeName, statusName, warehouseRequest, type CodeRow } from './codes'

/** Corrects the records of the ticked codes. This moves no stock. */
export function useCodeChanges(list: List<object, CodeRow>, ticked: () => CodeRow[], untick: () => void) {
  const { t } = list
  const { can } = useRights(routeName)

  /** The codes that may be changed together. */
  function changeableRows() {
    const rows = ticked()
    if (!can('Update')) return void toast(t('noUpdateRight', '您没有修改唯一码的权限'))
    if (!rows.length) return void toast(t('CheckIt', '请先勾选！'))
    if (new Set(rows.map(({ ouId }) => ouId)).size > 1)
      return void toast(t('codesOfOneOu', '勾选的唯一码属于不同组织，请分开修改'))
    return rows
  }

  /** Loads as many codes again as were listed, since ticked ones that aren't would be left out of the next attempt. */
  async function listAgain() {
    const count = list.rows.items.value.length
    await list.rows.refresh()
    await list.rows.loadAll(count)
    if (list.rows.failed.value && list.rows.items.value.length < count) untick()
  }

  async function change(
    rows: CodeRow[],
    fields: Partial<CodeRow>,
    busyText: string,
    doneText: string,
    send: () => Promise<unknown>,
  ) {
    try {
      await withLoading(busyText, send)
      const ids = new Set(rows.map(({ id }) => id))
      list.rows.items.value = list.rows.items.value.map((row) => (ids.has(row.id) ? { ...row, ...fields } : row))
      untick()
      toast(doneText, { icon: 'success' })
    } catch (error) {
      showError(error)
      // The change may have been done: the records say it.
      if (mayBeDone(error)) await withLoading(t('LoadingText', '加载中'), listAgain)
    }
  }

  /** The codes whose warehouse is being chosen. */
  let moving: CodeRow[] = []
  const { pick } = usePicks({
    changeStock: ([{ id, stockName }]) =>
      change(
        moving,
        { stockName: String(stockName) },
        t('ChangeInWarehouse', '更改仓库中'),
        t('SuccessfullyChangedWarehouse', '更改仓库成功') + t('stockNotMoved', '，库存数量没有变。调货请用调拨出库单'),
        () => call.put('basicPort', 'UniqueCodeManager/UpdateStock', { ids: moving.map((row) => row.id), stockId: id }),
      ),
  })
  return {
    can,
    /** 2 is in stock, 3 has left it. */
    async changeStatus(inventoryStatus: 2 | 3) {
      const rows = changeableRows()
      if (
        !rows ||
        !(await dialogs.confirm({
          title: t('Tips', '提示'),
          content: t('ChangeTheUniqueStatusReq', '唯一码状态改为【{0}】, 是否继续？', statusName(inventoryStatus, t)),
        }))
      )
        return
      await change(
        rows,
        { inventoryStatus },
        t('ChangingInventoryStatus', '更改库存状态中'),
        t('SuccessfullyChangedInventoryStatus', '更改库存状态成功') + t('qtyStays', '，库存数量没有变'),
        () =>
          call.put(
            'basicPort',
            'UniqueCodeManager/UpdateStatus',
            rows.map(({ id, ouId }) => ({ id, ouId, inventoryStatus })),
          ),
      )
    },
    changeStock() {
      moving = changeableRows() ?? []
      if (moving.length)
        return pick({
          ...warehouseRequest('changeStock', { OuId: moving[0].ouId, OuIdList: '' }),
          ouName: moving[0].ouName,
        })
    },
  }
}

import { computed } from 'vue'
import { call, showError, useRights, rowsFrom } from '@/api'
import { useBillList, useMaking } from '@/bills/list'
import { longConnectSetting } from '@/bills/questions'
import { CHECK_SD0086 } from '@/bills/review'
import { useTicks } from '@/lists'
import { toast, usePage, withLoading } from '@/platform'
import { stockRequest, usePicks, type SelectRequest, type SelectRow } from '@/select'
import { useScope } from '@/store'
import { pageKey } from './damagedReturn'
import { returnList, type ListedReturn } from './returnList'

const effective = 4

interface ReturnStock extends SelectRow {
  stockId: number
  stockCode: string
}

/** The list of returns, and how the effective ones become transfers to the warehouse that takes damaged goods. */
export function useCirculation() {
  const { openWith } = usePage()
  const { can } = useRights(pageKey)
  const list = useBillList(returnList)
  const { pick } = usePicks({ returnStock: ([stock]) => circulate(stock) })
  const { t } = list
  /** If a row has no state, that of its tab is used. If the tab has none either, the service decides for each row. */
  const isEffective = ({ status }: ListedReturn) =>
    Number(status ?? list.kind.tabs[list.tab]?.fields.Status?.[0] ?? effective) === effective
  const mayTick = (bill: ListedReturn) => isEffective(bill) && can('Circulation')
  const { selected, ticked } = useTicks(list, mayTick)
  const make = useMaking(list, ['transferOutBill', '调拨出库单'], () => (selected.value = []))

  /** A shop may have warehouses of its own for this; everybody else chooses among those for damaged goods. */
  async function stockChoice(): Promise<SelectRequest> {
    const { shop, ouId } = useScope()
    const shopStocks = shop
      ? await call.get<ReturnStock[] | null>('inventoryPort', 'InvDefectreqManagement/GetParaBySD0085', {
          ouId,
          shopId: shop.id,
        })
      : []
    const stocks = (shopStocks ?? []).map((stock) => ({ ...stock, id: stock.stockId }))
    const onlyStockCode = stocks.length === 1 ? stocks[0].stockCode : undefined
    return stockRequest(
      'returnStock',
      {
        RouteName: pageKey,
        OuIdList: list.query.OutIds,
        containOoss: 1,
        SearchKey: onlyStockCode ?? '',
        propertyIdGroup: onlyStockCode ? [] : [{ propertyCode: 'IsDefective', propertyValueName: 'true' }],
      },
      {
        title: '选退货仓库',
        titleLangKey: 'chooseReturnStock',
        buttonText: t('make', '生成'),
        immediateChoose: false,
        ...(onlyStockCode
          ? { queryKey: '', selected: { prop: 'stockCode', value: onlyStockCode } }
          : { defaultStocks: stocks }),
      },
    )
  }

  function hasTicked() {
    if (!ticked.value.length) toast(t('PleaseCheckTheDocumentsToBeCirculated', '请先勾选要流转的单据!'))
    return !!ticked.value.length
  }

  async function circulate({ id: stockId }: SelectRow) {
    // The ticks are lost when a page above the list is reloaded.
    if (!hasTicked()) return
    const outcome = await make(async () =>
      rowsFrom<{ billCode: string; result: string }>(
        await call.post('inventoryPort', 'InvDefectreqManagement/Circulation', {
          ids: ticked.value.map(({ id }) => id),
          stockId,
          isBatch: true,
          isAsync: false,
          isAppSource: true,
        }),
      ),
    )
    if (outcome) await openWith(longConnectSetting, { listData: outcome.result }, '/pages/inv/longConnect/longConnect')
  }

  return {
    list,
    selected,
    ticked,
    mayTick,
    canCirculate: computed(() => list.rows.items.value.some(mayTick)),

    async handleTransfer() {
      if (!can('Circulation') || !(await CHECK_SD0086(list.query.OutIds[0]))) return
      if (!hasTicked()) return
      try {
        const selectSetting = await withLoading(t('loading', '加载中'), stockChoice)
        await pick(selectSetting)
      } catch (error) {
        showError(error)
      }
    },
  }
}

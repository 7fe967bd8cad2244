import { call, showError, rowsFrom } from '@/api'
import type { Bill } from '@/bills/bill'
import { useChoices } from '@/bills/header'
import { patch, serverTime } from '@/common'
import { withLoading } from '@/platform'
import { addRecordTypes, ouRequest, type SelectRow } from '@/select'
import { noScheme, noStock, type BuyOutHeader } from './buyOutOrder'

addRecordTypes({
  buyOut: {
    title: '选买断方案',
    titleLangKey: 'BuyoutPlan',
    httpMethod: 'post',
    service: 'basicPort',
    method: 'BuyOutManagementAppServer/GetBuyOut',
    name: 'buyOutName',
    code: 'buyOutCode',
    queryKey: 'BuyOutCodeOrName',
  },
})

/**
 * The organisation and shop of the order, and the scheme that says which goods it may have, at which price and from which
 * warehouse.
 */
export function useScheme(bill: Bill<BuyOutHeader>) {
  const { t, scope } = bill
  const hasLines = () => bill.lines.some((line) => line.rowStatus !== 'del')
  const set = (values: Partial<BuyOutHeader>) => void patch(bill.header, values)
  /** Choosing the same record again keeps the fields that depend on it. */
  const isOther = (field: 'ouId' | 'shopId' | 'buyOutId', id: unknown) => Number(id) !== Number(bill.header[field])
  const ofScheme = (method: string) =>
    withLoading(t('loading', '加载中'), async () =>
      rowsFrom<SelectRow>(
        await call.post('basicPort', `BuyOutManagementAppServer/${method}`, {
          id: bill.header.buyOutId,
          ouId: bill.header.ouId,
        }),
      ),
    )
  let stocks: SelectRow[] = []

  const { isLocked, goSelect } = useChoices(bill, {
    ou: {
      isLocked: () => scope.isStore || hasLines(),
      request: () => ouRequest('ou'),
      take({ id, ouName }) {
        if (!isOther('ouId', id)) return false
        set({ ouId: Number(id), ouName: String(ouName), shopId: 0, shopName: '', ...noScheme })
        void bill.getSystemParams()
      },
    },
    shop: {
      isLocked: () => scope.isStore || hasLines(),
      request: () => ({
        key: 'shop',
        control: 'shop',
        titleLangKey: 'Shop',
        params: { RouteName: 'buyOutBill', OuId: bill.header.ouId, SearchKey: '', ShopTypeid: '' },
      }),
      take: ({ id, shopName }) =>
        isOther('shopId', id) && set({ shopId: Number(id), shopName: String(shopName), ...noScheme }),
    },
    buyOut: {
      isLocked: () => hasLines() || !bill.header.ouId || !bill.header.shopId,
      request: () => ({
        key: 'buyOut',
        control: 'buyOut',
        params: {
          BuyOutCodeOrName: '',
          RouteName: 'buyOutBill',
          BuyStatus: 1,
          OuIdList: [bill.header.ouId],
          ShopId: bill.header.shopId,
          EffectiveTime: serverTime(),
        },
      }),
      take: (scheme) =>
        isOther('buyOutId', scheme.id) &&
        set({
          ...noStock,
          buyOutId: scheme.id,
          buyOutName: scheme.buyOutName,
          buyOutType: scheme.buyOutTypeid,
          buyOutsTypeName: scheme.buyOutTypeName,
          paymentWay: scheme.payTypeid,
          paymentWayName: scheme.payTypeName,
          paymentRatio: scheme.payRatio,
        } as Partial<BuyOutHeader>),
    },
    stock: {
      isLocked: () => hasLines() || !bill.header.buyOutId,
      request: () => ({
        key: 'stock',
        control: 'stock',
        title: t('DeliveryStockName', '发货仓库'),
        defaultStocks: stocks,
        ...(stocks.length && { selectKey: 'stockId' }),
        params: { RouteName: 'buyOutBill', OuId: bill.header.ouId, Status: 1, OuIdList: [], SearchKey: '' },
      }),
      // The warehouses of a scheme have other field names.
      take: ({ id, stockId, stockName }) => set({ stockId: Number(stockId ?? id), stockName: String(stockName) }),
    },
  })

  return {
    isLocked,
    async goSelect(field: Parameters<typeof goSelect>[0]) {
      if (isLocked(field)) return
      try {
        if (field === 'stock') stocks = await ofScheme('GetBayOutStockById')
        await goSelect(field)
      } catch (error) {
        showError(error)
      }
    },

    /** The price of each product of the scheme. */
    async getProductsByBuyout() {
      const products = await ofScheme('GetBayOutProductById')
      return new Map(products.map(({ productId, buyOutPrice }) => [Number(productId), Number(buyOutPrice)]))
    },
  }
}

import type { SourceQuestion } from './kept'
import type { SaleKind } from './kinds'
import type { SaleHeader } from './saleHeader'

const defaultFields = { BillDateStart: '', BillDateEnd: '', SkipCount: 0, MaxResultCount: 25 }
const list = (id: unknown) => (id ? [Number(id)] : [])

/** Which source lines a bill may still take: those of its own source bills, or of any bill that fits its header. */
export function sourceQuestion({ pageKey, onlyOrdered, takesOwnOrders }: SaleKind, header: SaleHeader): SourceQuestion {
  const {
    saleOuId,
    saleOuName,
    stockOuId,
    stockOuName,
    stockId,
    stockName,
    customerId,
    customerName,
    sbillNo = '',
  } = header
  const organisations = { SaleOuId: [saleOuId], StockOuId: [stockOuId] }
  if (onlyOrdered && sbillNo) {
    return {
      hasFastSearch: false,
      params: {
        ...defaultFields,
        ...organisations,
        CustomerId: '',
        StockId: '',
        BillCode: '',
        BillCodeList: sbillNo.split(','),
        FinanceOuId: [],
        SaleTypeId: '',
        CurrencyId: '',
        TaxComputationModeId: '',
        AmountComputationModeId: '',
      },
    }
  }
  if (onlyOrdered) {
    const { saleTypeId, currencyId, currencyName, taxComputationModeId, amountComputationModeId } = header
    return {
      hasFastSearch: true,
      params: {
        ...defaultFields,
        ...organisations,
        SaleOuName: saleOuName,
        CustomerId: list(customerId),
        CustomerName: customerName,
        StockOuName: stockOuName,
        StockId: list(stockId),
        StockName: stockName,
        BillCode: '',
        BillCodeList: [],
        FinanceOuId: [],
        SaleTypeId: Number(saleTypeId),
        CurrencyId: Number(currencyId),
        CurrencyName: currencyName,
        TaxComputationModeId: taxComputationModeId,
        AmountComputationModeId: amountComputationModeId,
        FinanceClassIdList: '',
      },
    }
  }
  // A change order has no source until it has lines: it takes those of its customer.
  const customerAndStock = takesOwnOrders
    ? { CustomerId: list(customerId), CustomerName: customerName, StockId: list(stockId), StockName: stockName }
    : { CustomerId: [], CustomerName: '', StockId: [], StockName: '' }
  return {
    hasFastSearch: false,
    params: {
      ...defaultFields,
      RouteName: pageKey,
      ...organisations,
      ...customerAndStock,
      BillCode: sbillNo.includes(',') ? '' : sbillNo,
      ...(sbillNo.includes(',') && { BillCodeList: sbillNo.split(',') }),
      FinanceOuId: [],
      SaleTypeId: 0,
      IsUpdateAddDtl: true,
    },
  }
}

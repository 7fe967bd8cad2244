import { call, type Text } from '@/api'
import { openNew, useBill } from '@/bills/bill'
import { sourceVerdict, useGoods, useSource, useTips } from '@/bills/goods'
import { takeHeader, usePlace } from '@/bills/header'
import { type BillLine, bulkQuantities, type UniqueSetting } from '@/bills/lines'
import { invModifyData, invModifyResult } from '@/bills/questions'
import { hasGoods, useDeletion, useReview, useZeroQuantities } from '@/bills/review'
import { toast, usePage } from '@/platform'
import { otherGoodsPrint, printBill } from '@/print'
import type { OtherKind } from './kinds'
import { typeNames } from './newHeader'
import { askLines, linesToPrint, otherBill, withQty } from './otherBill'

/** An application or a receipt of other goods: the composables of every bill, with what these do. */
export function useOtherBill(kind: OtherKind) {
  const { side, isReceipt, billType, service, calls, place: fields } = kind
  const page = usePage()
  const bill = useBill(otherBill(kind))
  const { t } = bill
  const path = (method: string) => `${service}/${method}`
  const ouId = () => bill.header[fields.ou]!
  const stockId = () => bill.header[fields.stock]!
  const setQty = (line: BillLine, qty: number) => withQty(kind, line, qty, bill.parameters.values)

  const place = usePlace(bill, {
    fields,
    offer: isReceipt ? { wmsEnabled: false, isThirdPartyLogistics: false } : {},
    isLocked: () => hasGoods(bill) || !!bill.header.sBillNo,
  })

  const excess: Text =
    side === 'out'
      ? ['moreThanMayLeave', 'SKU: {0} 数量不能大于可出库数量']
      : ['moreThanMayEnter', 'SKU: {0} 数量不能大于可入库数量']
  const source = useSource(bill, {
    billType,
    billCode: () => (bill.header.sBillTypeid === kind.sourceType ? bill.header.sBillNo : undefined),
    mayBeEmpty: () => false,
    verdict: (question, open) => sourceVerdict(question, open, { excess, t }),
    unread: () => t('openQtyUnknown', '没有读到来源单的剩余数量，请再扫一次'),
  })

  const askUser = useTips()
  const goods = useGoods(bill, askUser, {
    billType,
    withQty: setQty,
    place: () => ({
      ouId: ouId(),
      ouName: bill.header[fields.ouName]!,
      stockId: stockId(),
      stockName: bill.header[fields.stockName]!,
    }),
    mark: () => ({ ...(isReceipt && { fiscalClassId: 0 }), ...kind.newLine?.(bill.id) }),
    scansAtFullPrice: true,
    stockCheck: side === 'out' ? { url: path('CheckStock'), hasBatch: isReceipt } : undefined,
    takesNewBatches: side === 'in',
    source: isReceipt ? source : undefined,
    async linesOf(code, isBarcode) {
      const question = isBarcode
        ? { skuOrBarcode: code, maxResultCount: 99 }
        : { productOrSku: code, maxResultCount: 999 }
      return (await askLines(kind, { id: bill.id, ...question })).items
    },
    addDetail() {
      const emptyIds = { outOuId: '', outStockId: '', inOuId: '', inStockId: '' } as const
      return {
        ...(!isReceipt && { isPassBatchAndUniqueVerify: true, pageKey: `${kind.pageKey}Detail` }),
        httpParams: {
          ...emptyIds,
          [`${side}OuId`]: ouId(),
          [`${side}StockId`]: stockId(),
          id: bill.id,
          productCode: '',
          billType,
          isCheckIsCombine: true,
          isCheckIsServiceCategory: true,
        },
      }
    },
    scanPage: (batchConfig) => ({
      outOuId: ouId(),
      inOuId: side === 'in' ? ouId() : '',
      ...(isReceipt
        ? {
            hasUnique: true,
            uniqueByMode: true,
            batchConfig,
            isScanValite: true,
            isRecordableQty: !!bill.header.sBillNo,
          }
        : { pageKey: `${kind.pageKey}Detail` }),
      ...(isReceipt && side === 'out'
        ? { inventoryStatus: [2], stockId: stockId() }
        : { inventoryStatus: [1, 2, 3, 4] }),
    }),
    rfid: isReceipt ? { billType: side === 'out' ? 3 : 4, emitKey: 'rfidSave' } : undefined,
  })

  const checkBillDetailZeroQty = useZeroQuantities(bill, {
    billType,
    qtyName: () => (side === 'out' ? t('invOutQty', '出库数量') : t('inQtyInv', '入库数量')),
  })
  const review = useReview(bill, {
    asksToUndo: isReceipt,
    urls: {
      send: path(calls.send),
      antiSend: path(calls.antiSend),
      audit: path(calls.audit),
      antiAudit: path('AntiAudit'),
      retrieval: path('Retrieval'),
    },
    noLines: ['PleaseAddDetails', '请添加明细!'],
    showsLog: !!kind.showsLog,
    async before(event) {
      if (event === 'send') {
        return (
          (!isReceipt || (await checkBillDetailZeroQty())) &&
          goods.checkStock({}, { btnTxt: t('goToSendCheck', '继续送审'), hasAutoAdjust: bill.isModifiable })
        )
      }
      return event !== 'audit' || goods.checkStock({}, { btnTxt: t('goToCheck', '继续审核'), hasAutoAdjust: false })
    },
  })

  const open = () =>
    bill.id
      ? bill.loadData()
      : openNew(bill, async (isFresh) => {
          if (isFresh) place.preset()
          // If the names can't be loaded, the user chooses the types.
          if ((await bill.getSystemParams()) && isFresh)
            Object.assign(bill.header, await typeNames(kind).catch(console.error))
        })
  void open()
  page.onShow(() => invModifyResult.take((edited) => takeHeader(bill, edited as typeof bill.header)))

  const uniqueSetting: UniqueSetting = {
    uniqueListkey: bill.kind.codesKey!,
    searchKey: 'condition',
    url: path('QueryUniqueDtllist'),
    params: () => ({ otherInId: bill.id, conditionType: 2 }),
    openValidateFn: (show) => (bill.isDtlModify ? toast(t('saveChanges', '请先保存修改的明细数据！')) : show()),
  }

  return {
    bill,
    place,
    goods,
    review,
    open,
    setQty,
    uniqueSetting,
    deletion: useDeletion(bill, () =>
      call.delete('inventoryPort', path('Delete'), {
        id: bill.id,
        ...(kind.deletesByOu && { ouId: bill.header.ouId }),
      }),
    ),

    /** Opens the page with the rest of the header, which returns it changed. */
    goMore: () =>
      page.openWith(
        invModifyData,
        { dataModel: bill.header, isModifiable: bill.isModifiable },
        `/pages/inv/billHeader/billHeader?type=${kind.headerType}`,
      ),
    ...bulkQuantities(bill, path),

    print: () =>
      printBill({
        allowed: bill.can('Print'),
        isModified: bill.isModify || bill.isDtlModify,
        template: path('Print'),
        record: async () =>
          otherGoodsPrint(
            { header: { ...bill.header }, ...(await linesToPrint(kind, bill)), rules: bill.parameters.values },
            { qtyKey: bill.kind.qtyKey, isReceipt },
          ),
      }),
  }
}

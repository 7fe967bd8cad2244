import { ref, shallowRef } from 'vue'
import { call, showError } from '@/api'
import { useBill } from '@/bills/bill'
import { useEntries, usePipeline, useStockCheck, useTips } from '@/bills/goods'
import { usePlace } from '@/bills/header'
import { allLines, type BillLine } from '@/bills/lines'
import { CHECK_SD0086, useDeletion, useReview } from '@/bills/review'
import { patch } from '@/common'
import { toast, withLoading } from '@/platform'
import { damagedReturn, lineChangeFields, withPrice, type ReturnLine } from './damagedReturn'
import { usePhotos } from './usePhotos'

/** The request to return damaged goods. */
export function useDamagedReturn() {
  const bill = useBill(damagedReturn)
  const { t } = bill
  const photos = usePhotos(bill)
  const path = (method: string) => `InvDefectreqManagement/${method}`

  const place = usePlace(bill, {
    fields: { ou: 'ouId', ouName: 'ouName', stock: 'stockId', stockName: 'stockName' },
    isFree: true,
  })

  const checkStock = useStockCheck(useTips(), {
    url: path('CheckStock'),
    body(changes) {
      const { id, billCode, ouId, stockId, billStatus, remark } = bill.header
      return { id, billCode, ouId, stockId, billStatus, remark, ...lineChangeFields(changes) }
    },
  })
  const { confirm, handleSave, saveFirst } = usePipeline(bill, [
    async (changes) => (!bill.id && !changes.add?.length) || checkStock(changes),
  ])
  const mayTakePart = () => CHECK_SD0086(bill.header.ouId)

  const entries = useEntries(bill, {
    specConfirm:
      ({ add, modify, delete: gone }) =>
      () =>
        confirm({ add: add.map(withPrice), upd: modify.map(withPrice), del: gone as BillLine[] }, 'specSaveEnd'),

    // Every piece has its own reason and photos, and so its own line.
    fastConfirm(rows) {
      const add = rows.map(
        ({ skuId, productId }) => ({ id: 0, defectreqId: bill.id, skuId, productId, qty: 1, reason: '' }) as ReturnLine,
      )
      return () => confirm({ add, areScans: true }, 'fastSaveEnd')
    },

    async getProductLines(productCode) {
      const { items } = await allLines((skip) => damagedReturn.fetchLines(bill.id, skip))
      return items
        .filter((line) => line.productCode === productCode)
        .map((line) => ({ ...line, qty: Number(line.qty) }))
    },
  })

  const review = useReview(bill, {
    urls: {
      send: path('Send'),
      antiSend: path('AntiSend'),
      audit: path('Audit'),
      antiAudit: path('AntiAudit'),
      retrieval: path('Retrieval'),
    },
    noLines: ['addDetails', '请先添加明细!'],
    hasAuditDialog: false,
    async before(event) {
      if (event === 'send') {
        // A request under review takes no more photos.
        if (photos.uploads.areComplete()) return checkStock({}, { btnTxt: t('goToSendCheck', '继续送审') })
        toast(t('photosFirst', '还有照片没有上传，请等待、重试或放弃'))
        return false
      }
      return event !== 'audit' || checkStock({}, { btnTxt: t('goToCheck', '继续审核') })
    },
  })

  async function open() {
    if (bill.id) return bill.loadData()
    // After a reload, the user's own choice is there already.
    if (!bill.isModify) place.preset()
    await bill.getSystemParams()
  }
  void open()

  /** The retailer's list of reasons for returns. */
  const reasonList = shallowRef<string[]>([])
  /** The line whose reason is being chosen. */
  const currentEditRow = ref<ReturnLine>()

  return {
    bill,
    place,
    photos,
    review,
    open,
    reasonList,
    currentEditRow,
    deletion: useDeletion(bill, path('Delete')),
    handleSave: async () => (await mayTakePart()) && handleSave(),

    async openAddDetail() {
      if (!bill.isModifiable || !(await mayTakePart()) || !(await saveFirst())) return
      await entries.openAddDetail({
        productId: '',
        totalQty: bill.totalQty,
        emitKey: 'specSave',
        httpParams: {
          id: bill.id,
          outOuId: bill.header.ouId,
          outStockId: bill.header.stockId,
          inOuId: '',
          inStockId: '',
          productCode: '',
          billType: 0,
          isCheckIsCombine: true,
          isCheckIsServiceCategory: true,
        },
      })
    },

    async openScanPage() {
      if (!bill.isModifiable || !(await mayTakePart()) || !(await saveFirst())) return
      await entries.openScanPage({
        outOuId: bill.header.ouId,
        inOuId: '',
        accumulation: false,
        qtyDisabled: true,
        emitKey: 'fastSave',
        inventoryStatus: [1, 2, 3, 4],
        isCachingData: true,
        isCombinedProduct: true,
        isServiceProduct: true,
      })
    },

    async chooseReason(line: BillLine) {
      try {
        if (!reasonList.value.length) {
          // The loading message keeps the user from tapping another line meanwhile.
          const reasons = await withLoading(t('loading', '加载中'), () =>
            call.post<{ reasonName: string }[] | null>('basicPort', 'ReturnReason/GetReturnReasonDtlList', {
              returnType: 4,
              status: true,
            }),
          )
          reasonList.value = (reasons ?? []).map(({ reasonName }) => reasonName)
        }
        currentEditRow.value = line
      } catch (error) {
        showError(error)
      }
    },
    setReason(reason: string) {
      patch(currentEditRow.value!, { reason, rowStatus: 'upd' })
      bill.isDtlModify = true
      currentEditRow.value = undefined
    },
  }
}

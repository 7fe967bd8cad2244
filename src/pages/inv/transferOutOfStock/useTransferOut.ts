/*
 * Puts a transfer-out bill together: header, checks, goods and review all work on one shared
 * `bill`, and the quick kind starts from another definition and a list of stocks. On creation
 * `open` loads a bill that has an id, or fills a new header from the parameters and the user's own
 * sides. Review events are first put to `mayReview`, and a reply with status 4 can pass the
 * transfer on to its receipt. Changes made on the page for the rest of the header come back when
 * this page is shown again.
 */
import { shallowRef } from 'vue'
import { call, GET_SYSTEM_PARAM, showError } from '@/api'
import { refreshSet, useBill, useReview, useTips, type ReviewEvent, type Text } from '@/bills'
import type { SelectRow } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { billLocks } from './fieldLocks'
import './handOver'
import { ownSides, type OwnSide } from './ownSides'
import { quickStocks } from './quickStocks'
import { quickTransfer, transferOut } from './transferOut'
import { useChecks } from './useChecks'
import { useGoods } from './useGoods'
import { useTransferHeader } from './useTransferHeader'

const bulkQuantities: Record<'clear' | 'fromSource', { method: 'post' | 'put'; path: string; ask: Text; done: Text }> = {
  clear: { method: 'post', path: 'RemovalsQty', ask: ['clearTheQuantity', '确定要清除数量吗？'], done: ['ClearSuccess', '清除成功'] },
  fromSource: {
    method: 'put', path: 'UpdateQtyByReq', ask: ['ConfirmSourceQty', '确认获取来源单申请数量？'], done: ['GetScmSaleAgentOtherJob2', '获取成功'],
  },
}

/** The transfer-out bill: the composables of every bill, with what only this one does. */
export function useTransferOut() {
  const page = usePage()
  const isQuick = page.query.text('type') === 'quickAllocation'
  const bill = useBill(isQuick ? quickTransfer : transferOut)
  const { t, scope } = bill
  const stocks = shallowRef<SelectRow[]>([])

  const header = useTransferHeader(bill, {
    parameters: () => bill.parameters.values, scope, locks: billLocks,
    // A function, because `open` fills the stocks only after the header has been set up.
    quickStocks: () => stocks.value,
    ouChanged: bill.getSystemParams,
  })
  const askUser = useTips()
  const checks = useChecks(bill, askUser)
  const goods = useGoods(bill, checks, askUser)

  const path = (method: string) => `InvMoveInoutManagement/${method}`
  const review = useReview(bill, {
    urls: {
      send: path('SendBatch'), antiSend: path('AntiSendBatch'), audit: path('AuditBatch'), antiAudit: path('AntiAuditBatch'),
      retrieval: path('Retrieval'), quickAudit: path('MoveInoutFastAudit'),
    },
    noLines: ['PleaseAddDetails', '请添加明细!'],
    // The quick audit takes the bill's id alone; the other events keep their usual body.
    body: (event, usual) => (event === 'quickAudit' ? { id: bill.id } : usual),
    before: mayReview,
    async after(event, reply) {
      // Only status 4 in the first reply leads on to the receipt, and a quick audit never does
      // from here.
      if (reply?.[0]?.status !== 4 || event === 'quickAudit') return
      // The chain may want its receipts counted by hand.
      if (event === 'audit') {
        const { KC0011 } = await GET_SYSTEM_PARAM(['KC0011'], { ouId: scope.ouId })
        // A KC0011 of '3' ends it here, while '1' or no value, which becomes NaN, goes on to the
        // request. Other events that reach status 4 do not ask for the parameter.
        if ([2, 3, 4, 5, 6].includes(Number(KC0011))) return
      }
      await call.post('inventoryPort', `InvMoveInManagement/OutToInTransfer?MoveId=${bill.id}`)
    },
  })

  async function mayReview(event: ReviewEvent) {
    const sends = event === 'send' || event === 'quickAudit'
    if (sends) {
      // The checks run one after another, and the first that says no keeps the later ones from
      // running.
      const isFine = (await checks.checkSafetyInv()) && (await checks.checkProhibitProduct()) && (await checks.checkBillDetailZeroQty(event))
      if (!isFine) return false
    }
    // An adjusted bill skips the stock check, but not the three checks above when it is sent.
    if (bill.header.isAdjust) return true
    if (sends) return goods.checkStock({}, { btnTxt: t('goToSendCheck', '继续送审') })
    // With no changes given, the stock check is about the bill as saved. Auditing switches off the
    // automatic adjustment; events that neither send nor audit pass unchecked.
    return event !== 'audit' || goods.checkStock({}, { btnTxt: t('goToCheck', '继续审核'), hasAutoAdjust: false })
  }

  // The name of the receiving organisation is kept under `inOuIdName`, which breaks the pattern of
  // the other keys. What a side lacks adds no key, so assigning the result never blanks a header
  // field.
  const fields = (side: 'out' | 'in', { ou, stock }: OwnSide) => ({
    ...(ou && { [`${side}OuId`]: scope.ouId, [side === 'out' ? 'outOuName' : 'inOuIdName']: scope.ouName }),
    ...(stock && { [`${side}StockId`]: stock.id, [`${side}StockName`]: stock.name }),
  })

  async function open() {
    if (bill.id) return bill.loadData()
    try {
      // Everything below depends on these parameters, so a falsy answer ends the opening.
      if (!(await bill.getSystemParams())) return
      if (isQuick) stocks.value = await quickStocks(scope)
      const { values } = bill.parameters
      const sides = ownSides(values, scope, stocks.value)
      // With KC0072 at '0' both sides begin with the user's organisation. The next step can add
      // stocks to that but not take it away.
      if (values.KC0072 === '0') Object.assign(bill.header, fields('out', { ou: true }), fields('in', { ou: true }))
      Object.assign(bill.header, fields('out', sides.out), fields('in', sides.in))
      if (scope.isStore && values.KC0025 === '1') await header.getRceivingInfo()
      await header.getMoveType()
    } catch (error) {
      bill.failed = true
      showError(error)
    }
  }
  void open()

  page.onShow(() =>
    page.takeAnswers({
      // The edited header may name another organisation, so the parameters are read anew.
      setInventoryPageBack(edited) {
        Object.assign(bill.header, edited)
        bill.isModify = true
        void bill.getSystemParams()
      },
    }),
  )

  return {
    bill, header, goods, review, isQuick, open,

    /** Opens the rest of the header, which comes back changed. */
    goMore: () =>
      page.openWith(
        { setInventoryPageStorage: { data: bill.header, isModifiable: bill.isModifiable, defaParams: { systemParams: bill.parameters.values } } },
        '/pages/inv/transferOutOfStock/transferOutOfStockMore',
      ),

    async changeDtlQty(which: keyof typeof bulkQuantities) {
      // The server works on the saved lines and `loadData` then reads the bill again, so unsaved
      // changes have to be settled first.
      if (bill.isDtlModify) return toast(t('saveChanges', '请先保存修改的明细数据！'))
      const { method, path: name, ask, done } = bulkQuantities[which]
      if (!bill.isModifiable || !(await dialogs.confirm({ title: t('CodeRuleList15', '温馨提示'), content: t(...ask) }))) return
      try {
        await withLoading('loading...', () => call[method]('inventoryPort', path(name), { id: bill.id }))
        toast(t(...done))
        refreshSet()
        await bill.loadData()
      } catch (error) {
        showError(error)
      }
    },

    async handleDel() {
      if (!bill.can('Delete')) return
      if (!(await dialogs.confirm({ title: t('CodeRuleList15', '温馨提示'), content: t('sureDelete', '确定要删除吗？') }))) return
      try {
        await withLoading(t('PendingDeletion', '删除中'), () =>
          call.delete('inventoryPort', path('Delete'), { id: bill.id, ouId: bill.header.ouId }),
        )
        // The bill is gone, so its pending changes must not count as unsaved when the page goes
        // back.
        Object.assign(bill, { isModify: false, isDtlModify: false })
        refreshSet()
        await page.stack.back()
      } catch (error) {
        showError(error)
      }
    },
  }
}

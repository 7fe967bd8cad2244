import { shallowRef } from 'vue'
import { call, showError, type Translate } from '@/api'
import { useBill, type Bill, type BillKind } from '@/bills/bill'
import { usePipeline } from '@/bills/goods'
import type { LineChanges } from '@/bills/lines'
import { useDeletion, useReview, type ReviewEvent, SET_BUTTONS } from '@/bills/review'
import { fullDayText, isSameJson, patch, serverTime, pick } from '@/common'
import { requireRecord } from '@/components'
import { dialogs, pageAddress, toast, usePage, withLoading } from '@/platform'
import type { NewLine } from './addLines'
import { type RequestHeader, newHeader } from './header'
import { gatherConsignee, spreadConsignee } from './headerRecord'
import { changedRequest, dataInfo } from './kept'
import { noDate, requestKinds, type MenuUrl } from './kinds'
import { excessesOf, loadLimits, type Excess } from './limits'
import { requestLines, sentLine, sumOf, withQty, type RequestLine } from './lines'
import { reviewBody, type Outcome } from './review'
import { consigneeFields } from './shops'
import { useOpinion } from './useOpinion'

/** The header fields that can be changed beside the lines; a save sends only these. */
const ownFields = ['reqConsignee', 'receiptDate', 'openingDate'] as const

function requestBill(menuUrl: MenuUrl, loadedHeader: () => RequestHeader): BillKind<RequestHeader> {
  const { pageKey, service, saving, listing } = requestKinds[menuUrl]
  let fetchedHeader: RequestHeader | undefined
  const askHeader = async (id: number) =>
    requireRecord(await call.post<RequestHeader | null>('storeterminal', `${service}/Get`, { id }))

  async function saveHeader(header: RequestHeader) {
    // After a reload with unsaved changes the bill hasn't been loaded yet.
    const headerBefore = fetchedHeader ?? loadedHeader()
    const changedFields = ownFields.filter((field) => !isSameJson(header[field], headerBefore[field]))
    if (!changedFields.length) return false
    const currentHeader = await askHeader(header.id)
    const changedValues = pick(header, changedFields) as Partial<RequestHeader>
    await call.put(
      'storeterminal',
      `${saving}/Update`,
      gatherConsignee(
        spreadConsignee({
          ...currentHeader,
          ...changedValues,
          receiptDate: (changedValues.receiptDate ?? currentHeader.receiptDate) || noDate,
          openingDate: (changedValues.openingDate ?? currentHeader.openingDate) || noDate,
        }),
      ),
    )
    return true
  }
  /** The lines are asked for at the same time, and need its shop. */
  let headerQuestion: Promise<RequestHeader> | undefined
  async function fetchHeader(id: number) {
    headerQuestion = askHeader(id)
    fetchedHeader = await headerQuestion
    return { ...fetchedHeader }
  }
  /** Lines may still name the shop that the request had when they were added. */
  async function withLimits(lines: RequestLine[], id: number) {
    const header = await headerQuestion?.catch(() => undefined)
    return loadLimits(lines, Number(header?.shopId || lines[0].shopId), id)
  }

  return {
    pageKey,
    service: 'storeterminal',
    texts: 'StoreTerminalLaugale',
    qtyKey: 'reqQty',
    hasCodes: false,
    amountKey: 'payamount',
    parameters: { own: {}, bill: { DZ00011: '0' }, ouOf: ({ ouId }) => ouId },
    newHeader: () => newHeader(menuUrl),
    statusOf: ({ status }) => status,
    creatorOf: ({ createrId }) => createrId,
    fetchHeader,
    async fetchLines(id) {
      const lines = await requestLines(listing, id)
      const items = menuUrl === 'materialReq' && lines.length ? await withLimits(lines, id) : lines
      return {
        items,
        totalCount: items.length,
        totalQty: sumOf(items),
        totalAmount: items.reduce((sum, { payamount }) => sum + Number(payamount), 0),
      }
    },
    alsoShown({ reamrk = '', financeClassName = '', reqConsignee, receiptDate, openingDate }, t) {
      const address = consigneeFields.map((field) => reqConsignee?.[field]).filter(Boolean)
      return [
        { key: 'reamrk', label: t('remark', '备注'), text: reamrk },
        { key: 'financeClassName', label: t('fiscalClassName', '账务类别'), text: financeClassName },
        { key: 'reqConsignee', label: t('receivingAddress', '收货地址'), text: address.join(' ') },
        { key: 'receiptDate', label: t('expectedReceipt', '期望收货日期'), text: fullDayText(receiptDate) },
        { key: 'openingDate', label: t('expectedOpening', '预计开业日期'), text: fullDayText(openingDate) },
      ]
    },
    reasonOf: ({ checkOpinion }) => checkOpinion,
    check: (_header, lines, t) =>
      lines.some(({ reqQty }) => !Number(reqQty)) ? t('Application_number_required', '申请数量必填') : undefined,
    async save(header, { upd = [], del = [] }: LineChanges) {
      const { id } = header
      const isChanged = await saveHeader(header)
      // If the lines are refused now, the header's own save must not look like a colleague's change.
      if (isChanged && (upd.length || del.length)) header.modifiedTime = (await fetchHeader(id)).modifiedTime
      if (upd.length)
        await call.post('storeterminal', `${service}/AddOrUpdateReqDtl`, {
          ...(menuUrl === 'StoreDecoration' && { checkOpinion: '' }),
          reqObjLst: upd.map((line) => sentLine(line as RequestLine, menuUrl === 'stPropApplicationForm')),
          id,
        })
      if (del.length)
        await call.post('storeterminal', `${saving}/DeleteReqDtl`, { id, objIds: del.map((line) => line.id) })
      return { id }
    },
    hasLooseLines: true,
  }
}

/** A request can't be sent with goods for which the shop has no place. */
interface Restriction {
  status: boolean
  message?: string
  productCodes?: string[] | null
}

interface Rules {
  /** The kind's name in the restrictions, and how the request lists its goods for them. */
  restriction: { type: number; goods: (id: number) => Promise<unknown> }
  /** Whether a sent request is audited at once. */
  auditsAtOnce?: boolean
  /** The buttons and the status of a review with steps of its own. */
  buttonsFor?: BillKind<RequestHeader>['buttonsFor']
  statusOf?: BillKind<RequestHeader>['statusOf']
}

/** Whether the shop has a place for all goods; otherwise the user reads which goods have none. */
async function hasPlaceFor(bill: Bill<RequestHeader>, restriction: Rules['restriction']) {
  const { t } = bill
  try {
    const { shopId, materialType } = bill.header
    // With a loading mask, since anything typed meanwhile would not be sent.
    const verdict = await withLoading(t('loading', '加载中'), async () =>
      call.post<Restriction>('basicPort', 'ShopMat/CheckProductRestrict', {
        shopId,
        type: restriction.type,
        propOptionsId: materialType,
        productIds: await restriction.goods(bill.id),
        billDate: serverTime(),
      }),
    )
    if (verdict?.status !== true) return true
    await dialogs.alert({
      title: t('shopMat04', '限制提示'),
      confirmText: t('ConfirmButton', '确定'),
      content: [
        verdict.message,
        `${t('StoreTerminalLaugale13', '限制的商品范围-商品编码')} ${(verdict.productCodes ?? []).join(' ')}`,
      ]
        .filter(Boolean)
        .join('\n'),
    })
  } catch (error) {
    showError(error)
  }
  return false
}

const doneTexts: Record<string, [string, string]> = {
  send: ['TJCG', '提交成功'],
  antiSend: ['theReviewSuccess', '反送审成功'],
  pass: ['AuditSuccess', '审核成功'],
  reject: ['StoreTerminalLaugale14', '驳回成功'],
  antiAudit: ['SettleUnAuditSuccess', '反审核成功'],
}
const alertFailure = (t: Translate, message?: string) =>
  dialogs.alert({
    title: t('AreaLabel006', '提示信息'),
    content: message || t('operationFailed', '操作失败'),
    confirmText: t('REPORT030', '知道了'),
  })

/** A request for materials or props: based on the composables of every bill, with what is special about requests. */
export function useRequest(menuUrl: MenuUrl, { restriction, auditsAtOnce, buttonsFor, statusOf }: Partial<Rules>) {
  const kind = requestKinds[menuUrl]
  const page = usePage()
  const bill: Bill<RequestHeader> = useBill({
    ...requestBill(menuUrl, () => bill.loadedHeader()),
    ...(statusOf && { statusOf }),
    // A request that is being reviewed can't be taken back.
    buttonsFor: (status) => (buttonsFor ?? SET_BUTTONS)(status).filter(({ event }) => event !== 'retrieval'),
  })
  const { t } = bill
  const pipeline = usePipeline(bill)
  const opinion = useOpinion()
  const excesses = shallowRef<Excess[]>([])
  const path = (method: string) => `${kind.service}/${method}`
  let checkFields: { checkResult: number; checkNote: string } | undefined

  const open = () => bill.loadData()
  void open()
  const openOwn = (lines?: NewLine[]) => bill.loadOwn({ add: lines as unknown as RequestLine[] }, !lines)
  page.onShow(() => changedRequest.take(({ id, lines }) => id === bill.id && void openOwn(lines)))
  page.onShow(() =>
    dataInfo.take(({ id, reqConsignee }) => {
      if (id !== bill.id || !bill.isModifiable) return
      bill.header.reqConsignee = reqConsignee
      bill.isModify = true
    }),
  )

  const lines = () => bill.lines.filter(({ rowStatus }) => rowStatus !== 'del') as RequestLine[]
  function isWithinLimits() {
    if (menuUrl === 'materialReq') excesses.value = excessesOf(lines(), t)
    return !excesses.value.length
  }
  const handleSave = async () => isWithinLimits() && pipeline.handleSave()
  /** For the save button: other steps say themselves what they have done. */
  async function save() {
    const isSaved = await handleSave()
    if (isSaved) toast(t('SaveSuccess', '保存成功'))
    return isSaved
  }

  async function mayBeSent() {
    if (!bill.lines.length) {
      toast(t('PleaseAddProduct', '请添加明细'))
      return false
    }
    return isWithinLimits() && hasPlaceFor(bill, restriction!)
  }

  /** Without an answer the request itself shows the outcome: it is loaded again, and never sent back. */
  async function auditNow() {
    try {
      const { succeeded, message } = await call.post<Outcome>(
        'storeterminal',
        path('Audit'),
        reviewBody(kind.pageKey, bill.header, 1),
      )
      if (succeeded === true) toast(t(...doneTexts.pass))
      else await alertFailure(t, message)
    } catch (error) {
      showError(error)
    }
    return undefined
  }

  const review = useReview(bill, {
    urls: { send: path('Send'), antiSend: path('AntiSend'), audit: path('Audit'), antiAudit: path('AntiAudit') },
    hasAuditDialog: false,
    saysTakenBack: false,
    async before(event) {
      checkFields = { checkResult: event === 'send' ? 0 : 1, checkNote: '' }
      if (event === 'send') return mayBeSent()
      if (event === 'antiAudit') return dialogs.confirm(t('sureAntiAudit', '确定要反审核吗？'))
      if (event !== 'audit') return true
      const answer = await opinion.ask()
      if (answer) checkFields = { checkResult: Number(answer.isPass), checkNote: answer.text }
      return !!answer
    },
    body: (event) => ({
      ...reviewBody(kind.pageKey, bill.header, checkFields!.checkResult, checkFields!.checkNote),
      ...(event === 'antiAudit' && { billCode: bill.header.billCode }),
    }),
    doubt(event: ReviewEvent, reply) {
      const { succeeded, message } = (reply ?? {}) as unknown as Outcome
      if (succeeded !== true && event !== 'antiAudit') return async () => void (await alertFailure(t, message))
      if (event === 'antiAudit' && succeeded === false) return async () => void (await alertFailure(t, message))
      if (event === 'send' && auditsAtOnce && Number(bill.parameters.values.DZ00011) === 1) return auditNow
      return undefined
    },
    async after(event) {
      const isRejection = event === 'audit' && !checkFields!.checkResult
      if (isRejection)
        await call.post('storeterminal', 'PostSaleOrder/UpdateRejectionReason', {
          id: bill.id,
          rejectionReason: checkFields!.checkNote,
        })
      opinion.served()
      toast(t(...doneTexts[event === 'audit' ? (isRejection ? 'reject' : 'pass') : event]))
    },
  })

  const remove = useDeletion(
    bill,
    async () => {
      await call.delete('storeterminal', path('Delete'), { id: bill.id, OuId: bill.header.ouId })
      toast(t('deleteSuccess', '删除成功'))
    },
    () => {
      if (bill.isModified) toast(t('pleaseSaveFirst', '请先保存页面信息'))
      return !bill.isModified
    },
  )

  function changeQty(line: RequestLine, qty: number) {
    withQty(line, qty)
    line.rowStatus = 'upd'
    patch(bill, { isDtlModify: true, totalQty: sumOf(lines()) })
  }

  return {
    bill,
    review,
    opinion,
    excesses,
    changeQty,
    open,
    openOwn,
    handleSave,
    save,
    lines,
    remove,

    async dtlDel(line: RequestLine) {
      if (
        !bill.isModifiable ||
        !(await dialogs.destroy(t('sureDeleteLine', '删除 {0}？', line.productName), t('Delete', '删除')))
      )
        return
      // A limit never blocks a single line. Other unsaved quantities that exceed their limit stay when the lines are loaded again.
      const changedLines = lines().filter((other) => other !== line && other.rowStatus === 'upd')
      // The line is marked as deleted, as changed quantities are marked, so that it is deleted by the next save if a
      // colleague has changed the request first.
      const { rowStatus } = line
      line.rowStatus = 'del'
      const del = bill.lines.filter((other) => other.rowStatus === 'del')
      if (!(await bill.saveData({ del, way: 'grid' }))) return void (line.rowStatus = rowStatus)
      toast(t('deleteSuccess', '删除成功'))
      for (const { id, reqQty } of changedLines) {
        const lineNow = lines().find((other) => other.id === id)
        if (lineNow) changeQty(lineNow, Number(reqQty))
      }
    },

    /** Opens a page that works on the saved request, so unsaved input is saved first. */
    async leaveFor(address: string, record: () => object | Promise<object>) {
      if (bill.isModified && !(await handleSave())) return
      try {
        await page.stack.open(
          pageAddress(address, { data: await withLoading(t('loading', '加载中'), async () => record()) }),
        )
      } catch (error) {
        showError(error)
      }
    },
    /** The address page returns the address, which is saved with the next save. */
    editAddress: () =>
      bill.isModifiable &&
      page.stack.open(pageAddress('/pages/StoreTerminal/PropsAndMaterials/Base/consigneeInfo', { data: bill.header })),
    editHeader() {
      if (!bill.isModifiable) return
      return this.leaveFor('/pages/StoreTerminal/PropsAndMaterials/Base/newStoreMs', () => ({
        id: bill.id,
        MenuUrl: menuUrl,
        totalCount: bill.lines.length,
      }))
    },
  }
}

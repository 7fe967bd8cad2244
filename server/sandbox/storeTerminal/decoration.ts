import { billsOf, next } from '../engine/bills'
import { statusNames, type Bill } from '../engine/kind'
import { rowsOf } from '../engine/lines'
import { mustHave, type Action } from '../engine/rights'
import { refuse, type Fields, type Method, type Request } from '../service'
import { requestCalls } from './requestService'
import { decorationReq } from './requests'
import { deliver } from './deliveries'
import { design, listProps, versions } from './designs'

/*
 * What a new store needs, in three stages: its answers and papers are checked, head office designs it until a version
 * is passed, and then lists the props. Between these steps the order is with the store (status 0 or 3) or with head
 * office (1).
 */

/** Papers, design, or props. */
const stageOf = (bill: Bill) =>
  bill.checkStatus !== 1 ? 1 : bill.designs?.some(({ status }: Fields) => status === versions.passed) ? 3 : 2

const { find, row, methods } = requestCalls(
  decorationReq,
  (bill, { stageStatusIds = [], version }) =>
    (!stageStatusIds.length || stageStatusIds.map(Number).includes(stageOf(bill))) &&
    (!version || bill.designs?.length === Number(version)),
  // Once a design is accepted, the store may still change the props, but the next step is the head office's.
  (bill) => statusNames[bill.status === 0 && stageOf(bill) === 3 ? 1 : bill.status],
)
const log = (bill: Bill, { user }: Pick<Request, 'user'>, checkResult: string) =>
  void (bill.reviewLog ??= []).push({
    pageKey: decorationReq.pageKey,
    createdTime: new Date().toISOString(),
    userName: user.userName,
    checkResult,
    useTime: '',
  })

const step =
  (
    action: Action,
    isReady: (bill: Bill, request: Request) => boolean,
    stepText: string,
    change: (bill: Bill, request: Request) => unknown,
  ): Method =>
  (request) => {
    mustHave(request.user, decorationReq.pageKey, action)
    const bill = find(request, request.input.id ?? request.input.propMatReqId)
    if (!isReady(bill, request)) refuse(`单据当前状态不能${stepText}`)
    change(bill, request)
    bill.modifiedTime = new Date().toISOString()
  }
const isWithStore = ({ status }: Bill) => [0, 3].includes(status)
const inStage = (stage: number, status?: number) => (bill: Bill) =>
  stageOf(bill) === stage && (status === undefined ? isWithStore(bill) : bill.status === status)

export const decorationMethods: Record<string, Method> = {
  ...methods,
  Get: (request) => {
    const {
      designs: _designs,
      content: _content,
      submit: _submit,
      ...header
    } = row(request.world, find(request, request.input.id)) as Fields
    return { ...header, checkOpinion: header.contentOpinion ?? '', checkStatus: header.checkStatus ?? 0 }
  },
  GetReqDesignMaxSeq: ({ world }) =>
    Math.max(0, ...billsOf(world, decorationReq).map(({ designs = [] }) => designs.length)),
  GetReqSubmit: (request) => find(request, request.input.propMatReqId).submit ?? null,
  AddOrUpdateReqSubmit: step(
    'Update',
    inStage(1),
    '修改',
    (bill, { body }) => void (bill.submit = { ...(body as Fields) }),
  ),
  GetReqContent: (request) => find(request, request.input.propMatReqId).content ?? [],
  AddOrUpdateReqContent: step('Send', inStage(1), '修改附件', (bill, { body, world }) => {
    for (const file of rowsOf((body as Fields).reqObjLst)) {
      const known = (bill.content ??= []).find(({ id }: Fields) => id === Number(file.id))
      if (known) Object.assign(known, file)
      else bill.content.push({ ...file, propMatReqId: bill.id, id: next(world, 'content') })
    }
  }),
  DeleteReqContent: step(
    'Send',
    inStage(1),
    '修改附件',
    (bill, { input }) =>
      void (bill.content = (bill.content ?? []).filter(({ id }: Fields) => !input.objIds.map(Number).includes(id))),
  ),
  Send: step('Send', inStage(1), '提交', (bill, request) => {
    if (!bill.submit) refuse('请先填写问卷')
    Object.assign(bill, { status: 1, checkStatus: 0 })
    log(bill, request, '提交资料')
  }),
  ReqContentCheck: step('Audit', inStage(1, 1), '审核', (bill, request) => {
    const { checkStatus, checkOpinion } = request.input
    if (Number(checkStatus) === 2 && !checkOpinion) refuse('请填写原因')
    Object.assign(bill, { checkStatus: Number(checkStatus), contentOpinion: checkOpinion })
    log(bill, request, Number(checkStatus) === 1 ? '资料通过' : `资料不通过：${checkOpinion}`)
    if (Number(checkStatus) === 1) design(request.world, bill)
  }),
  AntiSend: step('AntiSend', inStage(1, 1), '退回', (bill) => void (bill.status = bill.checkStatus === 2 ? 3 : 0)),
  GetReqDesign: (request) => find(request, request.input.propMatReqId).designs ?? [],
  ReqDesingAudit: step('Send', inStage(2, 1), '审核设计', (bill, request) => {
    const { version, status, rejectionReason } = request.input
    const checkedDesign =
      bill.designs.find((one: Fields) => one.version === Number(version) && one.status === versions.open) ??
      refuse('该版本已审核')
    if (Number(status) === versions.rejected && !rejectionReason) refuse('请填写原因')
    Object.assign(checkedDesign, { status: Number(status), rejectionReason })
    log(
      bill,
      request,
      `${checkedDesign.versionName} ${Number(status) === versions.passed ? '通过' : `不通过：${rejectionReason}`}`,
    )
    if (Number(status) === versions.rejected) return design(request.world, bill)
    bill.status = 0
    listProps(request.world, bill)
  }),
  Audit: step('Audit', inStage(3), '审核', (bill, request) => {
    if ([bill.receiptDate, bill.openingDate].some((day) => !day || String(day).startsWith('3000')))
      refuse('请添加期望收货日期和预计开业日期')
    Object.assign(bill, { status: 4, auditBy: request.user.userName, auditTime: new Date().toISOString() })
    log(bill, request, '审核')
    deliver(request.world, bill)
  }),
  AntiAudit: step(
    'AntiAudit',
    ({ status }) => status === 4,
    '反审核',
    (bill, request) => {
      decorationReq.mayReturn!(bill, request.world)
      Object.assign(bill, { status: 0, stage: 0 })
      deliver(request.world, bill)
      log(bill, request, '反审核')
    },
  ),
  Stop: step(
    'Audit',
    ({ status }) => status < 4,
    '终止',
    (bill, request) => {
      bill.status = 6
      log(bill, request, '终止')
    },
  ),
}

/** Rejects the props of a new store, with a reason. */
export function rejectProps(bill: Bill, request: Request) {
  if (!inStage(3)(bill)) refuse('单据当前状态不能驳回')
  Object.assign(bill, { status: 3, contentOpinion: request.input.rejectionReason })
  log(bill, request, `退审：${request.input.rejectionReason}`)
}

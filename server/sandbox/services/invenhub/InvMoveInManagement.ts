import { transferIn, transferOut } from '../../bills/transfer'
import { differingLines } from '../../bills/transferSides'
import { transferLine } from '../../bills/transferView'
import type { Line } from '../../engine/kind'
import { ownBill } from '../../engine/ownership'
import { reviewOf } from '../../engine/review'
import { changeOpen, save } from '../../engine/save'
import { refuse, service, type Request } from '../../service'
import { printTemplates } from '../../world/printTemplates'

const { Send, AntiSend, Audit, AntiAudit, Retrieval } = reviewOf(transferIn)

const receipt = (request: Request, kind = transferIn) =>
  ownBill(request, kind, request.input.moveId ?? request.input.id)

const change = (request: Request, edit: (line: Line) => object, kind = transferIn) =>
  void changeOpen(request, kind, receipt(request, kind), ({ lines }) => {
    for (const line of lines) Object.assign(line, edit(line))
  })

export default service(['ShopTools'], {
  Update(request) {
    if (!Number(request.input.id)) refuse('调拨入库单由调出方生成')
    const saved = save(request, transferIn)
    const bill = receipt(request)
    // The first user who saves a receipt is noted as its writer.
    if (!bill.inCreaterId) Object.assign(bill, { inCreaterId: request.user.userId, inCreatedBy: request.user.userName })
    return saved
  },
  /** The lines that prevent a receipt from being sent, without the names of their products. */
  MoveInSendCheck(request) {
    const bill = receipt(request)
    return differingLines(bill).map((line) => {
      const { productName: _name, ...shown } = transferLine(request.world, bill, line)
      return shown
    })
  },
  SendBatch: Send,
  AntiSendBatch: AntiSend,
  AuditBatch: Audit,
  AntiAuditBatch: AntiAudit,
  Retrieval,

  /** Receives everything as it was sent. The sending side may request this when its goods leave. */
  OutToInTransfer: (request) =>
    change(
      request,
      (line) => ({
        inQty: line.outQty ?? 0,
        inBatchNo: line.batchNo,
        inCodes: structuredClone(line.outCodes ?? []),
      }),
      { ...transferIn, whose: transferOut.whose },
    ),
  /** Called when a receipt is audited. Here the sending side keeps its own quantities, so nothing has to change. */
  OutToOutTransfer: (request) => void receipt(request),
  RemovalsQty: (request) => change(request, () => ({ inQty: 0, inBatchNo: '', inCodes: [] })),
  Print: () => printTemplates.transferIn,
})

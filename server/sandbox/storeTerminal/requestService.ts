import { billsOf, findBill } from '../engine/bills'
import { statusNames, type Bill, type BillKind, type Line } from '../engine/kind'
import { rowsOf } from '../engine/lines'
import { among, fitting, from, like, newestFirst, pageOf, until, type Rule } from '../engine/list'
import { take, type Step } from '../engine/review'
import { deleteOf, save } from '../engine/save'
import { goodsOf, money, total } from '../engine/views'
import { anyCase, refuse, Refusal, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { screens, supplies } from '../world/shopEquipment'
import { owns } from './requestedSupplies'
import { stages } from './requests'

const lineRow = (bill: Bill, world: World) => (line: Line) => ({
  ...goodsOf(world, line),
  ...line,
  shopId: Number(bill.shopId),
  payamount: money(Number(line.payPrice) * Number(line.reqQty)),
  outQty: bill.stage ? line.reqQty : 0,
  propertyLst: supplies.find(({ skuId }) => skuId === line.skuId)?.basProductPropertyRpcDtos ?? [],
  screenMaxQty: screens.find(({ id }) => id === Number(line.screenId))?.maxReqQty ?? 0,
})

/** The tabs of the list: not audited, audited, on its way, signed for. */
const tabs: Record<number, (bill: Bill) => boolean> = {
  1: ({ status }) => [0, 1, 2].includes(status),
  2: ({ status, stage }) => status === 4 && !stage,
  3: ({ stage }) => stage === stages.out,
  4: ({ stage }) => stage === stages.signed,
}
const ofCustomer: Rule<Bill> = (bill, asked) => among('customerId')(bill, asked)

/** The calls that requests for materials and props share. Some add filters or have their own states. */
export function requestCalls(
  kind: BillKind,
  fits: (bill: Bill, input: Fields) => boolean = () => true,
  stateOf = ({ status }: Bill) => statusNames[status],
) {
  /** Requests of other shops are not found by their number either. */
  const find = (request: Request, id: unknown) => {
    const bill = findBill(request.world, kind, id)
    return owns(request, bill) ? bill : refuse('单据不存在或已被删除')
  }
  const row = (world: World, bill: Bill) => {
    const { lines, moved: _moved, reviewLog: _log, ...header } = bill
    const amounts = lines.map(lineRow(bill, world))
    return {
      ...header,
      groupId: world.group.groupId,
      reqQty: total(lines, 'reqQty'),
      payamount: total(amounts, 'payamount'),
      customerCode: `KH${bill.customerId}`,
      billStatusName: bill.stage === stages.signed ? '已签收' : bill.stage === stages.out ? '已出库' : stateOf(bill),
      checker: bill.auditBy ?? '',
      checkTime: bill.auditTime ?? '3000-12-31T00:00:00Z',
      checkOpinion: bill.checkNote ?? '',
    }
  }
  const write = (request: Request, id: unknown, fields: Fields) => {
    if (Number(id)) find(request, id)
    else if (!owns(request, fields)) refuse('您不能为其他店铺申请')
    return save({ ...request, input: anyCase({ ...fields, id: Number(id) }) }, kind)
  }
  const writeHeader: Method = (request) => write(request, request.input.id, request.body as Fields)
  /** A refusal is returned as a normal answer here. */
  const review =
    (step: Step): Method =>
    (request) => {
      try {
        take(step, find(request, request.input.id), kind, request)
        return { succeeded: true, message: '' }
      } catch (error) {
        if (error instanceof Refusal) return { succeeded: false, message: error.message }
        throw error
      }
    }

  return {
    find,
    row,
    methods: {
      GetList(request) {
        const { input, world } = request
        const matchingBills = fitting(billsOf(world, kind), input, {
          billCode: like('billCode'),
          ouIds: among('ouId'),
          shopIds: among('shopId'),
          createdIds: among('createrId'),
          customerIds: ofCustomer,
          createStartTime: from('createdTime'),
          createEndTime: until('createdTime'),
          checkStartTime: from('auditTime'),
          checkEndTime: until('auditTime'),
        })
        const isInTab = input.isReject ? ({ status }: Bill) => status === 3 : tabs[Number(input.billStatus)]
        return pageOf(
          newestFirst(
            matchingBills.filter((bill) => owns(request, bill) && (isInTab?.(bill) ?? true) && fits(bill, input)),
          ),
          input,
          (bill) => row(world, bill),
        )
      },
      Get: (request) => row(request.world, find(request, request.input.id)),
      GetReqDtl(request) {
        const bill = find(request, request.input.propMatReqId)
        return pageOf(bill.lines, request.input, lineRow(bill, request.world))
      },
      Create: writeHeader,
      Update: writeHeader,
      AddOrUpdateReqDtl(request) {
        const rows = rowsOf((request.body as Fields).reqObjLst)
        if (!rows.length) refuse('没有明细')
        return write(request, request.input.id, {
          linesToCreate: rows.filter((line) => !Number(line.id)),
          linesToUpdate: rows.filter((line) => Number(line.id)),
        })
      },
      DeleteReqDtl: (request) => write(request, request.input.id, { linesToRemove: request.input.objIds }),
      Delete(request) {
        find(request, request.input.id)
        return deleteOf(kind)(request)
      },
      Send: review('send'),
      AntiSend: review('antiSend'),
      Audit: review('audit'),
      AntiAudit: review('antiAudit'),
    } satisfies Record<string, Method>,
  }
}

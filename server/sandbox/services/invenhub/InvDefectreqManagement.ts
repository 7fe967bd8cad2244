import { needsCodes } from '../../engine/codes'
import { accounts } from '../../world/people'
import { damage } from '../../bills/damage'
import { addTransfer } from '../../bills/sources'
import { statusNames, type Bill, type Line } from '../../engine/kind'
import { among, fitting, from, like, newestFirst, pageOf, until, usualRules } from '../../engine/list'
import { mustHave } from '../../engine/rights'
import { ownBill, ownBills } from '../../engine/ownership'
import { reviewOf } from '../../engine/review'
import { deleteOf, mustBeOpenToChange, saveOf } from '../../engine/save'
import { shortages } from '../../engine/shortages'
import { goodsOf, linePage, stockName, total } from '../../engine/views'
import { Refusal, refuse, service, type Request } from '../../service'
import { stocks } from '../../world/stocks'

const save = saveOf(damage)

function billRow({ world }: Pick<Request, 'world'>, bill: Bill) {
  const { lines, moved: _moved, createrId: _createrId, ...header } = bill
  return {
    ...header,
    billStatus: bill.status,
    statusName: statusNames[bill.status],
    ouName: world.group.ouName,
    stockName: stockName(world, bill.stockId),
    qty: total(lines, 'qty'),
    hasDtl: lines.length > 0,
  }
}

/** The line of a photo. Photos are added without a save, since they change nothing else. */
function lineOf({ input, user, world }: Request) {
  const bill =
    ownBills({ user, world }, damage).find((other) =>
      other.lines.some((line) => line.id === Number(input.defectReqDtlId)),
    ) ?? refuse('明细不存在')
  mustBeOpenToChange(bill, damage)
  const line = bill.lines.find((other) => other.id === Number(input.defectReqDtlId))!
  return { line, paths: (line.picturePaths ??= []) as string[] }
}

function circulate({ input, user, world }: Request, id: unknown) {
  const bill = ownBill({ user, world }, damage, id)
  if (bill.status !== 4) refuse('单据未生效，不能流转')
  if (bill.transferCode) refuse(`已流转为${bill.transferCode}`)
  if (!stocks(world).some((stock) => stock.id === Number(input.stockId))) refuse('请选择退货仓库')
  // The transfer belongs to the shop that has the goods, since only there their codes and batches can be scanned.
  const owner = accounts().find(({ userId }) => userId === bill.createrId) ?? user
  const transfer = addTransfer(
    world,
    owner,
    {
      outOuId: bill.ouId,
      outStockId: bill.stockId,
      inOuId: bill.ouId,
      inStockId: Number(input.stockId),
      extSbillTypeid: 'inv_defectreq',
      isChangeOutStock: true,
      remark: `残次退货 ${bill.billCode}`,
    },
    bill.lines.map((line) => ({
      skuId: line.skuId,
      outQty: needsCodes(world, line.skuId) ? 0 : line.qty,
      batchNo: line.batchNo,
    })),
  )
  bill.transferCode = transfer.billCode
  return `流转成功，已生成调拨出库单${transfer.billCode}`
}

export default service(['ShopTools'], {
  QueryData(request) {
    const { input, world } = request
    const matchingBills = fitting(ownBills(request, damage), input, {
      ...usualRules(world),
      status: among('status'),
      outIds: among('ouId'),
      stockIds: among('stockId'),
      createBy: like('createdBy'),
      createDtStart: from('createdTime'),
      createDtEnd: until('createdTime'),
      checkDtStart: from('auditTime'),
      checkDtEnd: until('auditTime'),
    })
    return pageOf(newestFirst(matchingBills), input, (bill) => billRow({ world }, bill))
  },
  GetInvDefectReq: (request) => billRow(request, ownBill(request, damage, request.input.id)),
  GetInvDefectReqDetail(request) {
    const { input, world } = request
    const bill = ownBill(request, damage, input.defectReqId)
    const show = (line: Line) => {
      const sku = goodsOf(world, line)
      const picturePaths = line.picturePaths ?? []
      return {
        ...sku,
        ...line,
        specGroupValue: sku.spec,
        defectreqId: bill.id,
        discount: 1,
        picturePaths,
        picturePath: picturePaths.join(','),
      }
    }
    return { pagedResultDtoList: linePage(world, bill.lines, input, show, {}).pagedResultDtoList }
  },
  Create: save,
  Update: save,
  Delete: deleteOf(damage),
  CheckStock: ({ input, user, world }) =>
    shortages({ user, world }, damage, input.id, {
      stockId: input.stockId,
      create: input.dtlCreateDtoList,
      update: input.dtlUpdateDtoList,
      remove: input.dtlDeleteDtoList,
    }),
  ...reviewOf(damage),

  SaveDefectReqImg(request) {
    const { line, paths } = lineOf(request)
    const all = [...new Set([...paths, ...(request.input.imgPaths as string[])])]
    if (all.length > 3) refuse('每条明细最多三张图片')
    line.picturePaths = all
  },
  DeleteDefectReqImg(request) {
    const { line, paths } = lineOf(request)
    line.picturePaths = paths.filter((path) => path !== request.input.imgPath)
  },

  /** The warehouse to which a shop sends its damaged goods. */
  GetParaBySD0085: ({ world }) =>
    stocks(world)
      .filter((stock) => stock.isDefective)
      .map(({ id, stockName: name, stockCode }) => ({ stockId: id, stockName: name, stockCode })),
  /** Makes a transfer for each request. A refused one doesn't stop the others. */
  Circulation(request) {
    mustHave(request.user, damage.pageKey, 'Circulation')
    return (request.input.ids as unknown[]).map((id) => {
      try {
        return { billCode: ownBill(request, damage, id).billCode, result: circulate(request, id) }
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        return {
          billCode: ownBills(request, damage).find((bill) => bill.id === Number(id))?.billCode ?? String(id),
          result: error.message,
        }
      }
    })
  },
})

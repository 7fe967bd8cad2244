import { mustHaveMenu } from '../engine/menus'
import { bookExpenses } from '../book/expenses'
import { billCode, next } from '../engine/bills'
import { statusNames } from '../engine/kind'
import { mustHave, type Action } from '../engine/rights'
import { paged, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { plain, shopAsked } from './requestedShop'
import { itemOf } from './expenseItems'

/** A shop's expenses in a month. */
export interface ExpenseBill extends Fields {
  id: number
  billCode: string
  shopId: number
  year: number
  month: number
  status: number
  dtls: Fields[]
  attachments: Fields[]
}
export const expenseBills = (world: Pick<World, 'keep'>) => world.keep('expenseBills', (): ExpenseBill[] => [])

const pageKey = 'shopExpense'
const cents = (value: unknown) => Math.round(Number(value) * 100)
const isOpen = ({ status }: ExpenseBill) => status === 0 || status === 3
const findBill = (request: Request, id: unknown) => {
  const bill = expenseBills(request.world).find((one) => one.id === Number(id)) ?? refuse('单据不存在或已被删除')
  shopAsked(request, bill.shopId)
  return bill
}
function openBill(request: Request, id: unknown) {
  mustHave(request.user, pageKey, 'Update')
  const bill = findBill(request, id)
  return isOpen(bill) ? bill : refuse(`单据${statusNames[bill.status]}，不能修改`)
}
const updateAmount = (bill: ExpenseBill) =>
  (bill.expenseAmount = bill.dtls.reduce((sum, { expenseAmount }) => sum + cents(expenseAmount), 0) / 100)

function lineOf(line: Fields) {
  const item = itemOf(line.expenseItemSubjectId) ?? refuse('费用项目不存在')
  if (!(Number(line.expenseAmount) >= 0)) refuse(`${item.itemName}的金额不正确`)
  return {
    expenseItemSubjectName: item.itemName,
    expenseItemSubjectClassName: item.className,
    expenseAmount: Number(line.expenseAmount),
    remark: String(line.remark ?? ''),
  }
}
/** Writes the sent lines and files into a bill. Lines that the bill already has keep their place. */
function write({ world, body }: Request, bill: ExpenseBill) {
  const { dtls, attachments } = plain(body) as { dtls: Fields[]; attachments: Fields[] }
  const lines = [...bill.dtls]
  for (const sentLine of dtls ?? []) {
    const subject = Number(sentLine.expenseItemSubjectId)
    const known = lines.find((line) => (sentLine.id ? line.id === sentLine.id : line.expenseItemSubjectId === subject))
    if (known) Object.assign(known, lineOf({ ...known, ...sentLine }))
    else
      lines.push({
        id: next(world, 'expenseLine', 1),
        shopExpenseId: bill.id,
        expenseItemSubjectId: subject,
        ...lineOf(sentLine),
      })
  }
  const newFiles = (attachments ?? []).filter(
    ({ attachmentUrl }) => !bill.attachments.some((file) => file.attachmentUrl === attachmentUrl),
  )
  if (bill.attachments.length + newFiles.length > 6) refuse('附件上传上限不超过6个')
  bill.dtls = lines
  bill.attachments.push(
    ...newFiles.map(({ attachmentName, attachmentUrl, remark }) => ({
      id: next(world, 'expenseFile', 1),
      attachmentName,
      attachmentUrl,
      remark: remark ?? '',
    })),
  )
  updateAmount(bill)
}

const list: Method = (request) => {
  const { input, world } = request
  mustHaveMenu(request, pageKey)
  const shop = shopAsked(request, input.shopIds)
  const statuses = (input.status ?? []) as number[]
  const [year, month] = [Number(input.year), Number(input.month)]
  const companies = ((input.ouIds ?? []) as number[]).map(Number)
  const found = expenseBills(world).filter(
    (bill) =>
      bill.shopId === shop.id &&
      bill.year === year &&
      bill.month === month &&
      // A shop's bill may be booked for another company than the shop's own.
      (!companies.length || companies.includes(Number(bill.ouId))) &&
      (!statuses.length || statuses.map(Number).includes(bill.status)) &&
      bill.billCode.includes(input.billCode ?? ''),
  )
  return paged(
    found.map((bill) => ({ ...bill, statusTVaule: statusNames[bill.status] })),
    input,
  )
}

function create(request: Request) {
  const { input, user, world } = request
  mustHave(user, pageKey, 'Create')
  const shop = shopAsked(request, input.shopId)
  const [, year, month] = (/^(\d{4})-(\d{1,2})-/.exec(String(input.date)) ?? refuse('费用期间不正确')).map(Number)
  if (expenseBills(world).some((bill) => bill.shopId === shop.id && bill.year === year && bill.month === month))
    refuse(`${shop.shopName}${year}年${month}月已有费用单，请返回后修改`)
  if (!(input.dtls as Fields[])?.length) refuse('请添加费用项目')
  const bill: ExpenseBill = {
    id: next(world, 'expense', 1),
    billCode: billCode(world, 'FY'),
    ouId: Number(input.ouId),
    shopId: shop.id,
    shopName: shop.shopName,
    year,
    month,
    status: 0,
    createrId: user.userId,
    createdBy: user.userName,
    dtls: [],
    attachments: [],
  }
  write(request, bill)
  expenseBills(world).push(bill)
  return { id: bill.id }
}

const takeOff =
  (part: 'dtls' | 'attachments'): Method =>
  (request) => {
    for (const { id } of request.body as { id: number }[]) {
      const bill =
        expenseBills(request.world).find((one) => one[part].some((row) => row.id === id)) ??
        refuse('数据不存在或已被删除')
      openBill(request, bill.id)
      bill[part] = bill[part].filter((row) => row.id !== id)
      updateAmount(bill)
    }
  }

const steps = {
  Send: { from: [0, 3], to: 1, label: '送审' },
  AntiSend: { from: [1], to: 0, label: '反送审' },
  Audit: { from: [1], to: 4, label: '审核' },
  AntiAudit: { from: [4], to: 0, label: '反审核' },
}
/** Audited bills count as expenses in every report. The settlement of a month audits bills without sending them first. */
export function reviewExpenses(
  request: Request,
  step: keyof typeof steps,
  { key = pageKey, from = steps[step].from } = {},
) {
  const { world, user, input } = request
  mustHave(user, key, step as Action)
  const bill = findBill(request, input.id)
  const { to: newStatus, label } = steps[step]
  if (!from.includes(bill.status)) return { succeeded: false, message: `单据${statusNames[bill.status]}，不能${label}` }
  bill.status = newStatus
  const expenses =
    newStatus === 4
      ? bill.dtls.map((line) => ({
          itemName: String(line.expenseItemSubjectName),
          className: String(line.expenseItemSubjectClassName),
          amount: cents(line.expenseAmount),
        }))
      : []
  if (step === 'Audit' || step === 'AntiAudit')
    bookExpenses(
      world,
      { shop: shopAsked(request, bill.shopId), year: bill.year, month: bill.month },
      bill.billCode,
      expenses,
    )
  return { succeeded: true, message: '' }
}
const reviewed =
  (step: keyof typeof steps): Method =>
  (request) =>
    reviewExpenses(request, step)

export const expenseCalls = {
  GetList: list,
  Create: create,
  Get: ((request) => plain(findBill(request, request.input.id))) satisfies Method,
  Update: ((request) => write(request, openBill(request, request.input.id))) satisfies Method,
  BatchDtlDelete: takeOff('dtls'),
  BatchAttachmentDelete: takeOff('attachments'),
  UpdateAttachmentName: ((request) => {
    const bill =
      expenseBills(request.world).find(({ attachments }) =>
        attachments.some(({ id }) => id === Number(request.input.id)),
      ) ?? refuse('附件不存在或已被删除')
    openBill(request, bill.id).attachments.find(({ id }) => id === Number(request.input.id))!.remark = String(
      request.input.remark ?? '',
    )
  }) satisfies Method,
  Send: reviewed('Send'),
  AntiSend: reviewed('AntiSend'),
  Audit: reviewed('Audit'),
  AntiAudit: reviewed('AntiAudit'),
}

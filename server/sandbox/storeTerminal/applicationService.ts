import { billsOf, findBill, newBill } from '../engine/bills'
import { statusNames, type Bill, type BillKind } from '../engine/kind'
import { among, fitting, from, like, newestFirst, pageOf, until } from '../engine/list'
import { ownBills } from '../engine/ownership'
import { take } from '../engine/review'
import { save } from '../engine/save'
import { areaName } from '../book/requestedShops'
import { branches } from '../world/branches'
import { customers } from '../world/customers'
import { anyCase, refuse, Refusal, service, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { passWaiting } from '../masterData/approvals'
import { owns, ownsCustomer } from './requestedSupplies'
import { placeOf } from './shops'

/** A kind of application, with what differs between them. */
export interface Application {
  /** The key by which rights and reviews know the application. */
  moduleUrl: string
  prefix: string
  header: Fields
  /** Fields that must be filled, with the refusal for each. */
  required: Record<string, string>
  attachments: string
  /** Shows a customer's balances, which are for the customer and the office. */
  isPrivate?: boolean
  /** The field with the shop or customer that the application closes. Only one open application may do so. */
  closedIdField?: 'shopId' | 'customerId'
  demo: [status: number, daysAgo: number, fields: Fields][]
}

export const kindOf = ({
  moduleUrl,
  prefix,
  header,
  required,
  attachments,
  isPrivate,
  closedIdField,
  demo,
}: Application): BillKind => {
  const kind: BillKind = {
    file: moduleUrl,
    prefix,
    pageKey: moduleUrl,
    status: 'status',
    // A shop that isn't open yet has no owners, so the applicant owns the application.
    whose: ({ shopId, customerId, createrId }) =>
      isPrivate ? { customerId } : { shopId, customerId, ...(!shopId && { writerId: createrId }) },
    header: { ouId: 0, [attachments]: [], ...header },
    lists: { create: '', update: '', remove: '' },
    lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: {} },
    mayBeEmpty: () => true,
    check(bill, world) {
      for (const [field, fault] of Object.entries(required))
        if (!bill[field] || String(bill[field]).startsWith('3000')) refuse(fault)
      const openApplication = billsOf(world, kind).find(
        (other) =>
          other.id !== bill.id &&
          other.status < 4 &&
          closedIdField &&
          Number(other[closedIdField]) === Number(bill[closedIdField]),
      )
      if (openApplication) refuse(`已有未完成的申请${openApplication.billCode}，不能重复申请`)
      if (bill[attachments].length > 8) refuse('附件上传不超过6个！')
      bill[attachments] = bill[attachments].map((file: Fields, index: number) => ({
        ...file,
        id: Number(file.id) || bill.id * 100 + index,
      }))
    },
    demo: (world) =>
      demo.map(([status, daysAgo, fields]) => {
        const bill = newBill(
          world,
          kind,
          world.accounts.find(({ userCode }) => userCode === 'manager')!,
          new Date(Date.now() - daysAgo * 86_400_000),
        )
        return Object.assign(bill, {
          ...fields,
          status,
          ouId: 3,
          sentTime: status === 1 ? new Date(Date.now() + 3_600_000).toISOString() : '',
        })
      }),
  }
  return kind
}

const shopOf = (world: World, id: unknown) => branches(world).find((shop) => shop.id === Number(id))
const customerOf = (world: World, id: unknown) => customers(world).find((one) => one.id === Number(id))

function row(world: World, { lines: _lines, moved: _moved, reviewLog: _log, ...bill }: Bill) {
  const shop = shopOf(world, bill.shopId)
  const customer = customerOf(world, bill.customerId)
  return {
    ...bill,
    statusTValue: statusNames[bill.status],
    billStatusName: statusNames[bill.status],
    ouName: world.group.ouName,
    ouCode: world.group.ouCode,
    opAreaName: areaName(Number(bill.opAreaId ?? shop?.areaId)) || bill.opAreaName,
    ...(bill.custReqShops && {
      custReqShops: (bill.custReqShops as Fields[]).map((bound) => {
        const boundShop = shopOf(world, bound.shopId)
        return { ...bound, areaFullPathName: boundShop && placeOf(boundShop) }
      }),
    }),
    ...(shop && { shopName: shop.shopName, shopCode: shop.shopCode }),
    ...(customer && { customerName: customer.contactName, customerCode: customer.contactCode }),
  }
}

/** The calls that all applications have. */
export function applicationService(application: Application, kind = kindOf(application)) {
  const ownApplications = (request: Request) => {
    passWaiting(request.world, kind)
    return ownBills(request, kind)
  }
  const find = (request: Request, id: unknown) =>
    ownApplications(request).find((bill) => bill.id === Number(id)) ?? refuse('单据不存在或已被删除')
  const write: Method = (request) => {
    const sentFields = JSON.parse(JSON.stringify(request.body)) as Fields
    const existingBill = Number(sentFields.id) ? find(request, sentFields.id) : undefined
    // Users can't change their own application into another's either.
    const setsField = (field: string) =>
      field in application.header &&
      (!existingBill || (field in sentFields && Number(sentFields[field]) !== Number(existingBill[field])))
    if (application.isPrivate && setsField('customerId') && !ownsCustomer(request, sentFields.customerId))
      refuse('您不能为其他客户申请')
    if (
      setsField('shopId') &&
      !owns(request, { ...sentFields, customerId: shopOf(request.world, sentFields.shopId)?.customerId })
    )
      refuse('您不能为其他店铺申请')
    // The sent records are passed on as plain objects, because they are copied with the bill.
    const { id } = save({ ...request, input: { ...sentFields, id: Number(sentFields.id) || 0 } }, kind)
    return row(request.world, findBill(request.world, kind, id))
  }
  return service(['APP-StoreTerminal'], {
    GetAll(request) {
      const { input } = request
      const statuses = [input.status ?? []]
        .flat()
        .map(Number)
        .filter((status) => status >= 0)
      const matchingRows = fitting(
        ownApplications(request)
          .filter(({ status }) => !statuses.length || statuses.includes(status))
          .map((bill) => row(request.world, bill)),
        input,
        {
          billCode: like('billCode'),
          ouIds: among('ouId'),
          opAreaIds: among('opAreaId'),
          shopIds: among('shopId'),
          customerIds: among('customerId'),
          shopCode: like('shopCode'),
          shopName: like('shopName'),
          customerCode: like('customerCode'),
          customerName: like('customerName'),
          startTime: from('createdTime'),
          endTime: until('createdTime'),
        },
      )
      return pageOf(newestFirst(matchingRows as (Fields & { createdTime: string })[]), input, (bill) => bill)
    },
    Get: (request) => row(request.world, find(request, request.input.id)),
    Create: write,
    Update: write,
    Send(request) {
      try {
        const bill = find(request, request.input.id)
        take('send', bill, kind, { ...request, input: anyCase({}) })
        bill.sentTime = new Date().toISOString()
        return { succeeded: true, message: '' }
      } catch (error) {
        if (error instanceof Refusal) return { succeeded: false, message: error.message }
        throw error
      }
    },
  })
}

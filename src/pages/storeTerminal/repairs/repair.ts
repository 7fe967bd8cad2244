import { call, ServerError, serviceUrl, type Text } from '@/api'
import { dateText, GET_DAY } from '@/common'
import { requireRecord } from '@/components'
import { faultOfFile, videoViewers, type StoredFile } from '@/files'
import type { RecordKind, RecordRow } from '@/records'
import type { TreeChoice } from '@/select'
import { kept, useScope } from '@/store'
import { ownCustomer, propCategory, shopDetails } from '@/storeTerminal'

/** Something in a shop that is broken. */
export interface Repair {
  id: number
  ouId: number
  shopId: number
  shopName: string
  reportedBy: string
  employeePhone: string
  productId: number
  repairDate: string
  problemDescription: string
  attachList: StoredFile[]
  status: number
  billCode: string
  checkOpinion: string
  [field: string]: unknown
}

/** The states of a repair. Their numbers differ from those of all other bills. */
export const states: Record<number, { text: Text; color: 'orange' | 'blue' | 'green' | 'red' }> = {
  1: { text: ['notAudit', '未审核'], color: 'orange' },
  11: { text: ['notAudit', '未审核'], color: 'orange' },
  10: { text: ['sodit', '已送审'], color: 'blue' },
  12: { text: ['Rejected', '已驳回'], color: 'red' },
  13: { text: ['notEntertained', '不受理'], color: 'red' },
  3: { text: ['470PMS008', '维修中'], color: 'blue' },
  8: { text: ['470PMS008', '维修中'], color: 'blue' },
  9: { text: ['470PMS008', '维修中'], color: 'blue' },
  4: { text: ['Completed', '已完成'], color: 'green' },
}
/** Whether the store can still change a repair. A new repair has the state 0. */
export const isOpen = (status: number) => [0, 1, 11, 12].includes(Number(status))
export const hasCard = (status: number) => [8, 9].includes(Number(status))
export const sent = 10
export const rejected = 12

const texts = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, '']))
const zeros = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, 0]))
const blank = () =>
  ({
    ...zeros('id shopId employeeId productId status checkStatus reqQty payamount materialType propMatReqId'),
    ...texts('shopName reportedBy employeePhone employeeName customerId productCode productName'),
    ...texts('repairDate problemDescription remark photoRemark billStatusName billCode manualCode'),
    ...texts('checker checkOpinion checkTime createdTime doCode reamrk reamrkConcent'),
    groupId: kept.USER_INFO.get()?.groupId ?? 0,
    ouId: Number(kept.ouId.get()),
    ouName: kept.ouName.get() ?? '',
    attachList: [],
    billTypeId: 1,
  }) as unknown as Repair

/** The person who reports the damage, with a phone number: from the shop's record. */
export async function ofShop(shop: { shopId: number; shopName: string; shopCode: string }): Promise<Partial<Repair>> {
  const { consignee = '', consigneePhone = '' } = (await shopDetails(shop.shopCode, 'RepairBill'))?.reqConsignee ?? {}
  return { shopId: shop.shopId, shopName: shop.shopName, reportedBy: consignee, employeePhone: consigneePhone }
}

interface ListedShop {
  id: number
  shopName: string
  manager?: string
  phone?: string
}
const inTree = { type: 'post', value: 'id', childrenKey: 'children', multiple: false } as const

const path = (method: string) => `StRepairOrder/${method}`
const always = () => true
const required = (missing: Text) => ({ isRequired: always, missing })

const rows = (): RecordRow<Repair>[] => {
  const { isStore } = useScope()
  return [
    {
      kind: 'pick',
      label: ['Shop', '店铺'],
      field: 'shopId',
      name: 'shopName',
      ...required(['repairShop', '请先填写店铺']),
      isLocked: () => isStore,
      request: ({ ouId }, t) => ({
        ...inTree,
        key: 'shopId',
        title: t('chooseStore', '选择店铺'),
        url: serviceUrl('basicPort', 'ShopManagement/GetAllShops'),
        label: 'shopName',
        queryKey: 'SearchKey',
        params: {
          routeName: 'RepairBill',
          ouIds: [ouId],
          operatingStatus: 2,
          status: 1,
          shopWorkPropertyid: [1, 5],
          customerSupplierId: ownCustomer(),
          SkipCount: 0,
          MaxResultCount: 99_999_999,
        },
      }),
      take(row) {
        const { id, shopName, manager, phone } = (row as unknown as TreeChoice<ListedShop>).source
        return { shopId: Number(id), shopName, reportedBy: manager ?? '', employeePhone: phone ?? '' }
      },
    },
    { kind: 'text', label: ['reportedBy', '报修人'], field: 'reportedBy', isLocked: always },
    {
      kind: 'text',
      label: ['cellPhoneNumber', '联系人电话'],
      field: 'employeePhone',
      type: 'tel',
      ...required(['repairPhone', '请先填写电话']),
    },
    {
      kind: 'pick',
      label: ['propToRepair', '报修道具'],
      field: 'productId',
      name: 'productName',
      alsoClears: { productCode: '' },
      async request(_repair, t) {
        const category = await propCategory()
        return {
          ...inTree,
          key: 'productId',
          title: t('chooseProp', '选择道具'),
          url: serviceUrl('basicPort', 'SkuManagement/GetProductDetail'),
          label: 'productName',
          queryKey: 'SearchKey',
          params: {
            status: 1,
            categoryId: [category?.id],
            OuIdList: [kept.ouId.get()],
            SkipCount: 0,
            MaxResultCount: 40,
          },
        }
      },
      take(row) {
        const { productId, productCode, productName } = (row as unknown as TreeChoice<Repair>).source
        return { productId: Number(productId), productCode, productName }
      },
    },
    {
      kind: 'date',
      label: ['repairDate', '报修日期'],
      field: 'repairDate',
      ...required(['repairDateMissing', '请先填写报修日期']),
    },
    {
      kind: 'text',
      label: ['problemDescription', '问题描述'],
      field: 'problemDescription',
      long: true,
      ...required(['problemMissing', '请先填写问题描述']),
    },
    {
      kind: 'files',
      label: ['attachments', '附件'],
      field: 'attachList',
      most: 6,
      full: ['cancellingApplyPage011', '附件上传不超过6个！'],
      viewers: { ...videoViewers, m4v: undefined },
      refuses: faultOfFile,
      ...required(['repairFiles', '请先上传附件']),
      takeOff: ({ id }) => call.delete('storeterminal', path('DeletePhoto'), { id, ouId: kept.ouId.get() }),
    },
    { kind: 'text', label: ['photoRemark', '附件备注'], field: 'photoRemark' },
    { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
  ]
}

/** Sends the day as a text, since a timestamp could be another day in another time zone. */
const save = async (method: string, record: Repair) => {
  const { errorCode, errorMsg, data } = await call.post<{
    errorCode?: number
    errorMsg?: string
    data: { id: number }
  }>('storeterminal', path(method), { ...record, repairDate: dateText(record.repairDate, 'Y-m-d') })
  if (errorCode) throw new ServerError(errorMsg ?? '')
  return data
}

export const repairKind = (): RecordKind<Repair> => ({
  blank,
  async load(id) {
    const repair = requireRecord(await call.get<Repair | null>('storeterminal', path('Get'), { id }))
    return { ...repair, repairDate: String(repair.repairDate ?? '').slice(0, 10), attachList: repair.attachList ?? [] }
  },
  create: (record) => save('CreateOrder', record),
  // Clears the reviewer's comment, which the change has dealt with.
  update: (record) =>
    save('UpdateOrder', Number(record.status) === rejected ? { ...record, checkOpinion: '' } : record),
  async alike({ ouId, shopId }) {
    const { items } = await call.post<{ items: { id: number }[] | null }>('storeterminal', path('GetAll'), {
      routeName: 'RepairBill',
      ouIds: [ouId],
      shopIds: [shopId],
      employeeIds: [],
      // The repair may have been sent before midnight, or before the weekend.
      startTime: GET_DAY(-6, 'begin'),
      endTime: GET_DAY(0, 'end'),
      SkipCount: 0,
      MaxResultCount: 50,
    })
    return (items ?? []).map(({ id }) => id)
  },
  remove: ({ id, ouId }) => call.delete('storeterminal', path('Delete'), { id, ouId }),
  rows: rows(),
})

export interface LogEntry {
  userName?: string
  checkResult?: string
  checkTime: string
}
export const repairApi = {
  send: (id: number) => call.put('storeterminal', `${path('UpdateStatus')}?id=${id}`),
  takeBack: (id: number) => call.put('storeterminal', `${path('UpdateUnStatus')}?id=${id}`),
  card: (id: number) => call.get<{ repairMode?: string } | null>('storeterminal', `${path('GetCard')}?orderId=${id}`),
  log: async (id: number) =>
    (await call.post<{ items: LogEntry[] | null }>('storeterminal', path('GetLog'), { id })).items ?? [],
}

import { branches } from '../world/branches'
import { billCode, next } from '../engine/bills'
import { mustHave } from '../engine/rights'
import { refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { supplies } from '../world/shopEquipment'
import { owns } from './requestedSupplies'
import { ofDemoShop } from './requests'

/** Repairs have their own state numbers. 8 and 9 have a card: somebody is sent, or the prop is changed. */
export const repairStates: Record<number, string> = {
  1: '未审核',
  3: '维修中',
  4: '已完成',
  8: '上门维修',
  9: '更换',
  10: '已送审',
  11: '已修改',
  12: '已驳回',
  13: '不受理',
}
export type Repair = Fields & { id: number; status: number }

const problems: [status: number, prop: number, problem: string, opinion?: string][] = [
  [1, 0, '底座松动'],
  [10, 2, '射灯不亮'],
  [12, 4, '台面开裂', '请补充裂缝的近照'],
  [13, 6, '凳面脱线', '属正常损耗，请店内处理'],
  [3, 5, '中岛架倾斜'],
  [4, 3, '灯罩破损'],
  [8, 1, '手臂脱落'],
  [9, 2, '射灯闪烁'],
]

export const repairs = (world: World) =>
  world.keep('storeRepairs', () =>
    problems.map(([status, prop, problemDescription, checkOpinion = ''], index): Repair => {
      const { productId, productCode, productName } = supplies.filter((supply) => supply.productCode.startsWith('DJ'))[
        prop
      ]
      const time = new Date(Date.now() - (index + 1) * 86_400_000)
      return {
        id: next(world, 'repair', 601),
        billCode: billCode(world, 'WX', time),
        createdTime: time.toISOString(),
        repairDate: time.toISOString(),
        ouId: 3,
        ouName: '示范零售',
        shopId: ofDemoShop.shopId,
        shopName: ofDemoShop.shopName,
        customerId: String(ofDemoShop.customerId),
        reportedBy: '李敏',
        employeePhone: '0571-88880000',
        productId,
        productCode,
        productName,
        problemDescription,
        remark: '',
        photoRemark: '',
        status,
        checkOpinion,
        attachList: [{ id: next(world, 'repairPhoto', 901), fileName: '现场.jpg', fileUrl: 'upload/repair.jpg' }],
        log: [{ userName: '李敏', checkTime: time.toISOString(), checkResult: '保存' }],
      }
    }),
  )

export const findRepair = (request: Request, id: unknown) =>
  repairs(request.world).find((repair) => repair.id === Number(id) && owns(request, repair)) ??
  refuse('维修单不存在或已被删除')
export const note = (repair: Repair, { user }: Pick<Request, 'user'>, checkResult: string) =>
  void repair.log.push({ userName: user.userName, checkTime: new Date().toISOString(), checkResult })

const required = {
  shopId: '请先填写店铺',
  employeePhone: '请先填写电话',
  repairDate: '请先填写报修日期',
  problemDescription: '请先填写问题描述',
}

export function saveRepair(request: Request) {
  const { world } = request
  // The time, the number and the customer can't be changed by the user.
  const {
    log: _log,
    status: _status,
    createdTime: _time,
    billCode: _code,
    ...fields
  } = JSON.parse(JSON.stringify(request.body)) as Fields
  const shop = branches(world).find(({ id }) => id === Number(fields.shopId))
  const sentRepair: Fields = { ...fields, customerId: String(shop?.customerId || shop?.customerSupplierId || '') }
  mustHave(request.user, 'repairBill', Number(sentRepair.id) ? 'Update' : 'Create')
  const existingRepair = Number(sentRepair.id) ? findRepair(request, sentRepair.id) : undefined
  if (existingRepair && ![1, 11, 12].includes(existingRepair.status))
    refuse(`维修单${repairStates[existingRepair.status]},不能修改`)
  for (const [field, fault] of Object.entries(required)) if (!sentRepair[field]) refuse(fault)
  if (!sentRepair.attachList?.length) refuse('请先上传附件')
  if (!owns(request, sentRepair)) refuse('您不能为其他店铺报修')
  const attachList = sentRepair.attachList.map((file: Fields) => ({
    ...file,
    id: Number(file.id) || next(world, 'repairPhoto', 901),
  }))
  const repair =
    existingRepair ??
    ({
      createdTime: new Date().toISOString(),
      billCode: billCode(world, 'WX'),
      status: 1,
      log: [],
    } as unknown as Repair)
  Object.assign(repair, sentRepair, { attachList, id: existingRepair?.id ?? next(world, 'repair', 601) })
  if (!existingRepair) repairs(world).push(repair)
  note(repair, request, '保存')
  return { errorCode: 0, errorMsg: '', data: { id: repair.id } }
}

import { shallowRef } from 'vue'
import { call } from '@/api'
import { till } from './sale'

interface FoodClass {
  id: number
  className: string
}

/** How a counter takes orders by code: which goods it offers, and in which classes. */
export interface CounterFoodInfo {
  id: number
  /** 1: the classes of the mini-program; else the counter's own. */
  productRangRule: number
  productClassList?: FoodClass[]
  posProductClassList?: FoodClass[]
}

/** The counter's settings; nothing where it takes no such orders. */
export const counterFoodInfo = shallowRef<CounterFoodInfo | null>(null)

export async function loadCounterFoodInfo() {
  const { ouId, shopId, counterId } = till()
  counterFoodInfo.value = await call.post<CounterFoodInfo | null>('retailPort', 'SdQrFood/GetCounterFoodInfo', { ouId, shopId, counterId }, { quiet: true }).catch(() => null)
}

/** Which of the counter's goods a question is about. */
export const foodScope = () => ({ foodConfigId: counterFoodInfo.value?.id ?? 0, productRang: counterFoodInfo.value?.productRangRule === 2 ? 1 : 2 })

export const foodClasses = () => {
  const { productRangRule, productClassList, posProductClassList } = counterFoodInfo.value ?? {}
  return (productRangRule === 1 ? productClassList : posProductClassList) ?? []
}

interface ClassRow {
  productId: number
  productPic?: string
}
const known = new Map<number, ClassRow[]>()

/** The goods of a class in their order. They are asked for once; an empty class is asked for again. */
export async function GetConfigClassProductListId(classId: number) {
  const rows = known.get(classId)
  if (rows?.length) return rows
  const { foodConfigId, productRang } = foodScope()
  const found = await call.get<ClassRow[] | null>('retailPort', 'SdQrFood/GetConfigClassProductListId', { FoodConfigId: foodConfigId, FoodConfigClassId: classId, ProductRang: productRang })
  known.set(classId, found ?? [])
  return found ?? []
}

/** The pictures that a menu has for goods. */
export async function GetConfigClassProductIdAndPic(productIds: number[]) {
  if (!counterFoodInfo.value || !productIds.length) return []
  const question = { productIds, ...foodScope(), foodConfigClassId: 0 }
  return (await call.post<{ productId: number; pictureUrl?: string }[] | null>('retailPort', 'SdQrFood/GetPosConfigClassProductIdAndPic', question)) ?? []
}

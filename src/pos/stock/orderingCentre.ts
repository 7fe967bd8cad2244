import { shallowRef } from 'vue'
import { call } from '@/api'
import { orNothing } from '@/changes'
import { till } from '../sale/sale'

interface FoodClass {
  id: number
  className: string
}

/** How a counter takes orders by code: which goods it offers, in which classes, and when. */
export interface CounterFoodInfo {
  id: number
  /** The mini-program that sends the guests' messages, with its templates. An empty one sends nothing. */
  appId?: string
  receiveMsgTemplate?: string
  prepareMsgTemplate?: string
  /** New orders are accepted automatically. */
  isAutomatic?: boolean
  /** 1: open for orders. Of the hours only the time of day counts. */
  businessStatus?: number
  startTime?: string
  endTime?: string
  /** Whether and after how many minutes it reminds of orders that nobody takes, or that aren't ready. */
  isOrderTimeoutReminder?: boolean
  orderMinute?: number
  isPrepareTimeoutReminder?: boolean
  prepareMinute?: number
  /** Set where orders are called out by a code that the cashier enters. */
  mealPickupRule?: unknown
  /** 1: the classes of the mini-program; else the counter's own. */
  productRangRule: number
  productClassList?: FoodClass[] | null
  posProductClassList?: FoodClass[] | null
}

/** The counter's settings; null where it takes no such orders, and nothing until that is known. */
export const counterFoodInfo = shallowRef<CounterFoodInfo | null>()

interface ClassRow {
  productId: number
  productPic?: string
}
/** The goods of the menu's classes, until the counter's settings are asked for again: the office may have changed both. */
const rowsByClassId = new Map<number, ClassRow[]>()

export async function askCounterFoodInfo() {
  rowsByClassId.clear()
  const { ouId, shopId, counterId } = till()
  const path = 'SdQrFood/GetCounterFoodInfo'
  const place = { ouId, shopId, counterId }
  return (await call.post<CounterFoodInfo | null>('retailPort', path, place, { quiet: true })) || null
}

/** Without an answer the counter's settings stay as they are, also while nobody is signed in: else no guest's order would ring again. */
export async function loadCounterFoodInfo() {
  const refused = () => (isRefused = true)
  let isRefused = false
  const answer = await orNothing(askCounterFoodInfo(), refused).catch(() => counterFoodInfo.value)
  counterFoodInfo.value = isRefused ? (counterFoodInfo.value ?? null) : answer
}

/** The part of the counter's goods that a question is about. */
export const foodScope = () => ({
  foodConfigId: counterFoodInfo.value?.id ?? 0,
  productRang: counterFoodInfo.value?.productRangRule === 2 ? 1 : 2,
})

export const foodClasses = () => {
  const { productRangRule, productClassList, posProductClassList } = counterFoodInfo.value ?? {}
  return (productRangRule === 1 ? productClassList : posProductClassList) ?? []
}

/** The goods of a class in their order. An empty class is asked for again. */
export async function GetConfigClassProductListId(classId: number) {
  const rows = rowsByClassId.get(classId)
  if (rows?.length) return rows
  const { foodConfigId, productRang } = foodScope()
  const classRows = await call.get<ClassRow[] | null>('retailPort', 'SdQrFood/GetConfigClassProductListId', {
    FoodConfigId: foodConfigId,
    FoodConfigClassId: classId,
    ProductRang: productRang,
  })
  rowsByClassId.set(classId, classRows ?? [])
  return classRows ?? []
}

/** The pictures that a menu has for goods. */
export async function GetConfigClassProductIdAndPic(productIds: number[]) {
  if (!counterFoodInfo.value || !productIds.length) return []
  const question = { productIds, ...foodScope(), foodConfigClassId: 0 }
  return (
    (await call.post<{ productId: number; pictureUrl?: string }[] | null>(
      'retailPort',
      'SdQrFood/GetPosConfigClassProductIdAndPic',
      question,
    )) ?? []
  )
}

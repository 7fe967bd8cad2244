import { computed, shallowRef } from 'vue'
import { call, ServerError, showError, useTexts, withLists } from '@/api'
import { isWithMaker } from '@/bills/review'
import { serverTime } from '@/common'
import { assumed, leaveForm } from '@/finance'
import type { Found } from '@/lists'
import { dialogs, usePage, withLoading } from '@/platform'
import { useRecord } from '@/records'
import { useScope } from '@/store'
import { entriesOf, type TargetDisplay, type TargetEntry } from './entries'
import { headRows, type Head } from './headRows'
import {
  areAlike,
  blankRecord,
  newRecord,
  splitFields,
  splitIn,
  targetRows,
  targetsOf,
  withTargets,
  type TargetRecord,
  type Targets,
} from './record'
import { addsUp, type Split } from './split'
import { savedMonth } from './targetList'

/** How the list opens a record. */
export interface Opened {
  targetType?: number
  id?: number
  ouId?: number
  ouName?: string
  shopId?: number
  shopName?: string
  /** 1 for users who may change it. */
  update?: number
}
const service = 'ScShopMonthTarget'

/** Undefined when nobody has saved the record, or somebody has deleted it. */
export async function readTargets(id: number) {
  const found = await call.post<TargetRecord | null>('settlementPort', `${service}/GetMonthInfo`, { Id: id })
  return found ? withLists(found, 'dayLst') : undefined
}

/** The record that a shop has for this month already. */
async function recordOfMonth({ ouId, ouName, shopId, shopName, brandId, year, month }: Head) {
  const answer = await call.post<{ pagedResultDtoList?: Found<TargetRecord> } | null>(
    'settlementPort',
    `${service}/GetList`,
    {
      ouIds: [ouId],
      ouName,
      opAreaIds: [],
      shopIds: [shopId],
      shopName,
      provinceIds: [],
      provinceId: [],
      cityIds: [],
      years: String(year),
      month: month - 1,
      brandIds: brandId ? [brandId] : [],
      billCode: '',
      skipCount: 0,
      maxResultCount: 10,
    },
  )
  const row = answer?.pagedResultDtoList?.items?.[0]
  return row && readTargets(row.id)
}

/** A shop's targets for a month while they are edited. Each has its own split, and only changed ones are saved. */
export function useTargets(pageParams: Opened, mayUpdate: () => boolean) {
  const t = useTexts('Financial')
  const { stack } = usePage()
  const { isStore, shop, ...scope } = useScope()
  const entries = shallowRef<TargetEntry[]>([])
  /** The record as last loaded from the service. */
  let loadedRecord: TargetRecord | undefined

  // Targets are set for the next month.
  const nextMonth = new Date(serverTime().getFullYear(), serverTime().getMonth() + 1, 1)
  const initialHead: Head = {
    ouId: Number(pageParams.ouId) || scope.ouId,
    ouName: pageParams.ouName || scope.ouName,
    shopId: (isStore ? shop?.id : Number(pageParams.shopId)) || 0,
    shopName: (isStore ? shop?.name : pageParams.shopName) || '',
    brandId: 0,
    brandName: '',
    year: nextMonth.getFullYear(),
    month: nextMonth.getMonth() + 1,
  }
  let entriesOuId = 0
  async function entriesFor(ouId: number) {
    if (ouId === entriesOuId) return entries.value
    const displays = await call.post<TargetDisplay[] | null>('settlementPort', 'ScTargetDisplay/GetAllList', {
      OuId: ouId,
      IsDisplayShow: true,
    })
    return entriesOf(displays ?? [])
  }
  function setEntries(ouId: number, newEntries: TargetEntry[]) {
    entries.value = newEntries
    entriesOuId = ouId
  }
  const showEntries = async (ouId: number) => setEntries(ouId, await entriesFor(ouId))
  const record: ReturnType<typeof useRecord<Targets>> = useRecord<Targets>({
    id: Number(pageParams.id) || 0,
    about: 'address',
    t,
    rows: () => [...rows.value, ...entries.value.flatMap((entry) => targetRows(entry, t(...entry.head)))],
    isEditable: ({ status }) => isWithMaker(status) && mayUpdate(),
    blank: () => targetsOf(blankRecord(initialHead, entries.value), entries.value),
    prepare: async () => pageParams.id || showEntries(initialHead.ouId),
    resume: ({ ouId }) => showEntries(ouId),
    async load(id) {
      const found = await readTargets(id)
      if (!found) throw new ServerError(t('recordGone', '目标不存在或已被删除'))
      // The targets must be known before their values are read.
      await showEntries(found.ouId)
      loadedRecord = found
      return targetsOf(found, entries.value)
    },
    create: (targets) => call.post('settlementPort', assumed.createTarget, newRecord(targets, entries.value)),
    async update(targets) {
      await call.post('settlementPort', assumed.updateTarget, withTargets(loadedRecord!, targets, entries.value))
    },
    async alike(targets) {
      const found = await recordOfMonth(targets)
      return found && areAlike(targets, targetsOf(found, entries.value), entries.value) ? [found.id] : []
    },
  })
  const { form, id } = record
  const rows = computed(() => headRows({ isNew: !id.value, isStore }))
  /** Only the card of a changed target is rendered again. */
  const splits = computed(
    () => new Map(entries.value.map((entry) => [entry.key, computed(() => splitIn(form.record, entry))])),
  )
  const splitOf = ({ key }: TargetEntry) => splits.value.get(key)!.value

  /** Another organisation, shop or month has other targets. */
  async function changeHead(fields: Partial<Head>) {
    const isOther = ['ouId', 'shopId', 'year', 'month'].some((field) => field in fields)
    if (!isOther) return form.change(fields)
    try {
      const head = { ...form.record, ...fields }
      const newEntries = await withLoading(t('loading', '加载中'), () => entriesFor(head.ouId))
      // Both at once, so that no target is rendered without its days.
      setEntries(head.ouId, newEntries)
      form.change(targetsOf(blankRecord(head, newEntries), newEntries))
    } catch (error) {
      showError(error)
    }
  }

  async function save() {
    if (!form.isSound()) return
    // Targets whose days don't add up to their month.
    const apart = entries.value.filter((entry) => !addsUp(splitOf(entry)))
    const names = apart.map(({ head }) => t(...head)).join('、')
    if (
      names &&
      !(await dialogs.confirm({
        content: t('daysApart', '{0}的每日合计与月目标不一致，仍要保存吗？', names),
        confirmText: t('saveAnyway', '仍要保存'),
      }))
    )
      return
    const { ouId, ouName, shopId, shopName, year, month } = form.record
    if (!(await record.save())) return
    savedMonth.value = { ouId, ouName, shopId, shopName, year, month }
    await leaveForm(stack, '/pages/financial/monthlyPerformanceTarget/monthlyPerformanceTarget')
  }

  return {
    form,
    id,
    rows,
    state: record.state,
    load: record.load,
    entries,
    splitOf,
    changeHead,
    write: (entry: TargetEntry, split: Split) => form.change(splitFields(entry, split)),
    save,
  }
}

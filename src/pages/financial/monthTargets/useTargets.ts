import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { call, once, ServerError, showError, useTexts } from '@/api'
import { readDate } from '@/common'
import { assumed, leaveFor } from '@/finance'
import { refreshSet, type Found } from '@/lists'
import { dialogs, toast, usePage } from '@/platform'
import { useRecordForm } from '@/records'
import { useScope } from '@/store'
import { entriesOf, type TargetDisplay, type TargetEntry } from './entries'
import { headRows, type Head } from './headRows'
import { blankRecord, inOrder, readSplit, writeSplit, type TargetRecord } from './record'
import { addsUp, type Split } from './split'

/** How the list opens a record. */
export interface Opened {
  targetType?: number
  id?: number
  ouId?: number
  ouName?: string
  /** 1 for who may change it. */
  update?: number
}
const service = 'ScShopMonthTarget'
const isOpen = (status: unknown) => status === 0 || status === 3

/** A shop's targets of one month while they are set. Each is a split of its own, and only those that were changed are stored. */
export function useTargets(opened: Opened, mayUpdate: () => boolean) {
  const t = useTexts('Financial')
  const { stack } = usePage()
  const { isStore, shop, ...scope } = useScope()
  const id = Number(opened.id) || 0
  // Targets are set ahead.
  const next = new Date(new Date().getFullYear(), new Date().getMonth() + 1, 1)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const stored = shallowRef<TargetRecord>()
  const entries = shallowRef<TargetEntry[]>([])
  const splits = shallowReactive(new Map<string, Split>())
  const changed = new Set<string>()

  const head: Head = {
    ouId: Number(opened.ouId) || scope.ouId,
    ouName: opened.ouName || scope.ouName,
    shopId: (isStore && shop?.id) || 0,
    shopName: (isStore && shop?.name) || '',
    brandId: 0,
    brandName: '',
    year: next.getFullYear(),
    month: next.getMonth() + 1,
  }
  const isEditable = () => state.value === 'ready' && isOpen(stored.value?.status) && mayUpdate()
  const form = useRecordForm({ record: head, t, isEditable, rows: headRows({ isNew: !id, isStore }) })

  const read = () => call.post<TargetRecord | null>('settlementPort', `${service}/GetMonthInfo`, { Id: id })
  const displays = async (ouId: number) =>
    entriesOf(
      (await call.post<TargetDisplay[] | null>('settlementPort', 'ScTargetDisplay/GetAllList', {
        OuId: ouId,
        IsDisplayShow: true,
      })) ?? [],
    )

  function show(record: TargetRecord) {
    stored.value = record
    changed.clear()
    splits.clear()
    for (const entry of entries.value) splits.set(entry.key, readSplit(record, entry))
  }
  const blank = () => blankRecord(form.record, form.record.month, entries.value)
  async function load() {
    state.value = 'loading'
    try {
      const record = id ? await read() : undefined
      if (record === null) throw new ServerError(t('recordGone', '目标不存在或已被删除'))
      // Where its values stand is known before they are read.
      entries.value = await displays(record?.ouId ?? form.record.ouId)
      if (record) {
        const date = readDate(record.targetMonth)
        const month = date.getMonth() + 1
        const { ouId, ouName, shopId, shopName, brandId, brandName } = record
        Object.assign(form.record, {
          ouId,
          ouName,
          shopId,
          shopName,
          brandId,
          brandName,
          year: date.getFullYear(),
          month,
        })
        show(inOrder({ ...record, year: date.getFullYear() }, month))
      } else show(blank())
      form.isChanged = false
      state.value = 'ready'
    } catch (error) {
      state.value = 'failed'
      showError(error)
    }
  }
  void load()

  /** Another organisation, shop or month has other targets. */
  async function changeHead(fields: Partial<Head>) {
    const isOther = ['ouId', 'shopId', 'year', 'month'].some((field) => field in fields)
    form.change(fields)
    if (!isOther) return
    if ('ouId' in fields) await load()
    else show(blank())
    form.isChanged = true
  }

  function write(entry: TargetEntry, split: Split) {
    splits.set(entry.key, split)
    changed.add(entry.key)
    form.isChanged = true
  }
  const mine = (record: TargetRecord) =>
    entries.value
      .filter(({ key }) => changed.has(key))
      .reduce((all, entry) => writeSplit(all, entry, splits.get(entry.key)!), record)

  const holdsMine = (record: TargetRecord | null | undefined) =>
    !!record &&
    entries.value
      .filter(({ key }) => changed.has(key))
      .every((entry) => {
        const [there, own] = [readSplit(inOrder(record, form.record.month), entry), splits.get(entry.key)!]
        return (
          Number(there.month) === (Number(own.month) || 0) &&
          there.days.every((day, index) => Number(day) === (Number(own.days[index]) || 0))
        )
      })
  async function ofMonth() {
    const { ouId, ouName, shopId, shopName, brandId, year, month } = form.record
    const found = await call.post<{ pagedResultDtoList?: Found<TargetRecord> } | null>(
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
    const row = found?.pagedResultDtoList?.items?.[0]
    return row && call.post<TargetRecord | null>('settlementPort', `${service}/GetMonthInfo`, { Id: row.id })
  }

  /** Those whose days don't come to their month. */
  const apart = computed(() => entries.value.filter(({ key }) => splits.has(key) && !addsUp(splits.get(key)!)))
  async function save() {
    if (!isEditable() || !form.isSound()) return
    const empty = entries.value.find(({ key, isRequired }) => isRequired && !Number(splits.get(key)?.month))
    if (empty) return toast(t('targetMissing', '请填写{0}', t(...empty.head)))
    const names = apart.value.map(({ head: name }) => t(...name)).join('、')
    if (
      names &&
      !(await dialogs.confirm({
        content: t('daysApart', '{0}的每日合计与月目标不一致，仍要保存吗？', names),
        confirmText: t('saveAnyway', '仍要保存'),
      }))
    )
      return
    const isDone = await once(
      t('saving', '保存中'),
      async () => {
        if (!id) return call.post('settlementPort', assumed.createTarget, mine(blank()))
        // What a colleague has changed meanwhile stays.
        const record = await read()
        if (!isOpen(record?.status)) throw new ServerError(t('auditedMeanwhile', '单据已送审或已审核，不能修改'))
        return call.post(
          'settlementPort',
          assumed.updateTarget,
          mine(inOrder({ ...record!, year: form.record.year }, form.record.month)),
        )
      },
      async () => holdsMine(await (id ? read() : ofMonth())),
    )
    if (!isDone) return
    form.isChanged = false
    refreshSet()
    toast(t('SaveSuccess', '保存成功'))
    await leaveFor(stack, '/pages/financial/monthlyPerformanceTarget/monthlyPerformanceTarget')
  }

  return { form, state, entries, splits, stored, apart, isEditable, load, changeHead, write, save }
}

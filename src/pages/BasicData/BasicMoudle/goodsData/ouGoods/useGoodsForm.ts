import { computed, ref, shallowRef } from 'vue'
import { isUnanswered, ServerError, showError, useTexts } from '@/api'
import { refreshSet } from '@/lists'
import { toast, usePage, withLoading } from '@/platform'
import { layOver, useRecordForm } from '@/records'
import { useScanner } from '@/scan'
import { transformData } from './application'
import { chosen, fromApplication, fromKnown, fromSaved, newGoods, rowsOf, type GoodsForm, type Option } from './fields'
import * as api from './goodsFormApi'
import type { Application, GoodsField, GoodsKind, KnownGoods } from './goodsFormApi'

/** One application for goods: new, still to be sent, or only to be looked at. */
export function useGoodsForm() {
  const page = usePage()
  const t = useTexts('BasicDataAPP', 'ShopTools')
  const isOld = page.query.flag('editFlag')
  /** As the list has it: every value is a text. */
  const row: Partial<Record<string, string>> = isOld
    ? Object.fromEntries(Object.keys(page.query.raw).map((name) => [name, page.query.text(name)]))
    : {}
  const isView = isOld && (![0, 3].includes(Number(row.status)) || !Number(row.operationId))
  const applicant = { id: page.query.number('ouId'), code: page.query.text('ouCode') }

  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const kind = shallowRef<GoodsKind>()
  const known = shallowRef<KnownGoods>()
  const rights = shallowRef<Partial<Record<string, boolean>>>({})
  const options = shallowRef<Partial<Record<string, Option[]>>>({})
  /** As the gateway has it: what is sent for review. */
  const saved = shallowRef<Pick<Application, 'id'> | undefined>(isOld ? (row as unknown as Application) : undefined)
  const isSaved = ref(false)
  /** The application as the user began with it. */
  let before: object | undefined
  /** What was filed, while nobody knows whether it arrived. */
  let unsure: object | undefined

  const fields = computed(() => (kind.value?.goodsFieldsList ?? []).filter(({ isShow }) => isShow))
  const scanner = useScanner(({ code }) => lookUp(code), { enableFocusLock: false, cameraPause: 'close' })
  const rows = computed(() =>
    rowsOf(fields.value, {
      t,
      lookUp,
      scan: scanner.initNativeScan,
      clear: () => take({}, undefined),
      choose,
      isLocked: () => !!known.value,
      hasCode: () => !!saved.value,
      optionsOf: ({ fieldName }) => options.value[fieldName] ?? [],
    }),
  )
  const form = useRecordForm<GoodsForm>({ record: {}, rows, t, isEditable: () => !isView && state.value === 'ready' })

  function take(record: GoodsForm, goods: KnownGoods | undefined) {
    form.record = record
    known.value = goods
    form.isChanged = Object.keys(record).length > 0
    isSaved.value = false
  }

  /** Fills the form with what the chain has under a code. */
  async function lookUp(code: string) {
    if (!code || saved.value || known.value) return
    form.change({ productCode: code })
    const goods = await withLoading(t('loading', '加载中'), () => api.getGoods(code)).catch(showError)
    if (goods?.productId) take({ ...fromKnown(fields.value, goods) }, goods)
  }

  async function choose({ fieldName }: GoodsField, option: Option): Promise<GoodsForm> {
    if (fieldName !== 'Model') return chosen(fieldName, option)
    const relatives = await withLoading(t('loading', '加载中'), () => api.getRelateByModel(Number(option.id))).catch(
      showError,
    )
    return {
      ...chosen('Model', option),
      ...chosen('Series', { id: relatives?.seriesId ?? '', label: relatives?.seriesPropertyValueName ?? '' }),
      ...chosen('Item', { id: relatives?.itemId ?? '', label: relatives?.itemPropertyValueName ?? '' }),
      ...chosen('Kind', { id: relatives?.kindId ?? '', label: relatives?.kindPropertyValueName ?? '' }),
    }
  }

  /** Lists come one by one: who opens one that is still on its way finds it empty. */
  function loadOptions({ categoryIds, categoryName }: GoodsKind) {
    const put = (more: Partial<Record<string, Option[]>>) => void (options.value = { ...options.value, ...more })
    for (const { fieldName, dictionaryJsonDto, propertyId } of fields.value) {
      if (dictionaryJsonDto)
        put({
          [fieldName]: dictionaryJsonDto.ids.map((id, index) => ({ id, label: dictionaryJsonDto.paramName[index] })),
        })
      if (fieldName === 'Season' && propertyId) {
        api.getPropertyListById(propertyId).then(
          (values) =>
            put({
              Season: values.map(({ id, propertyValueName, propertyValueCode }) => ({
                id,
                label: propertyValueName,
                code: propertyValueCode,
              })),
            }),
          showError,
        )
      }
    }
    api
      .getUnitData()
      .then(
        (units) => put({ unit: units.map(({ id, unitName, unitCode }) => ({ id, label: unitName, code: unitCode })) }),
        showError,
      )
    api.getBrandListData().then(
      (brands) =>
        put({
          brand: options.value.brand?.map((brand) => ({
            ...brand,
            code: brands.find(({ id }) => id === brand.id)?.brandCode,
          })),
        }),
      showError,
    )
    if (!fields.value.some(({ fieldName }) => ['Size', 'Color'].includes(fieldName))) return
    api.getSizeAndColorData(categoryIds.split(',')[0], categoryName?.[0]).then((specs) => {
      for (const [code, values] of Object.entries(specs))
        put({ [code]: values.map(({ specValueCode, specValueName }) => ({ id: specValueCode, label: specValueName })) })
    }, showError)
  }

  async function load() {
    state.value = 'loading'
    try {
      const [asked, may] = await Promise.all([
        api.getKind(page.query.number('basGoodsKindId')),
        api.applicationRights().catch(() => ({})),
      ])
      kind.value = asked
      rights.value = may ?? {}
      if (isOld && !isView) {
        form.record = fromApplication(fields.value, row as Record<string, string>, await api.getGoodsDetail(row.id!))
        before = newGoods(form.record, asked, applicant, row)
      }
      state.value = 'ready'
      if (!isView) loadOptions(asked)
    } catch (error) {
      state.value = 'failed'
      showError(error)
    }
  }
  // Goods that are only looked at need no form.
  if (isView) state.value = 'ready'
  else void load()

  function adopt(application: Application) {
    saved.value = application
    const plain = Object.entries(application).filter((entry): entry is [string, string | number] =>
      ['string', 'number'].includes(typeof entry[1]),
    )
    page.rename({ ...Object.fromEntries(plain), editFlag: 'true' })
  }

  const codeOf = (application: object) => String((application as Partial<Application>).productCode)

  /** What the user has left as it was may have been changed by others since he began. */
  const overColleagues = (record: object, now: object) => {
    const known = Object.fromEntries(
      Object.entries(record).map(([field, value]) => [field, (now as Record<string, unknown>)[field] ?? value]),
    )
    return layOver<object>(before ?? record, record, known)
  }

  async function store() {
    const record = known.value
      ? { ...transformData(known.value, applicant), basGoodsKindId: kind.value!.id }
      : newGoods(form.record, kind.value!, applicant, row)
    const code = codeOf(record)
    if (unsure) {
      const [found] = await api.openApplications(applicant.id, [codeOf(unsure)])
      // What was typed since then is still to be saved.
      if (found) {
        before = unsure
        adopt(found)
      }
      unsure = undefined
    }
    if (saved.value) {
      const { id } = saved.value
      const [now] = (await api.openApplications(applicant.id, [codeOf(saved.value)])).filter(
        (other) => Number(other.id) === Number(id),
      )
      const whole = now ? overColleagues(record, now) : record
      await api.editGoods(Number(id), whole)
      saved.value = { ...saved.value, ...whole, id }
      before = whole
      // The next change begins with what colleagues have made of it.
      if (!known.value) form.record = fromSaved(fields.value, whole as Application)
      return
    }
    if (!known.value && (await api.goodsIsExist(code)) === true)
      throw new ServerError(t('codeTaken', '商品编码 {0} 已存在，请扫描或输入后重新带出', code))
    unsure = record
    const { basGoods, failedGoods } = await api.addGoods([record]).catch((error) => {
      if (!isUnanswered(error)) unsure = undefined
      throw error
    })
    unsure = undefined
    if (failedGoods?.length || !basGoods?.length)
      throw new ServerError(failedGoods?.[0]?.regMsg.join(',') || t('saveFailed', '保存失败'))
    adopt(basGoods[0])
    before = record
  }

  /** Tells what has gone wrong; whether it went well. */
  async function run(text: string, work: () => Promise<unknown>, done: string) {
    try {
      await withLoading(text, work)
    } catch (error) {
      showError(error)
      return false
    }
    refreshSet()
    toast(done)
    return true
  }
  async function leave(pages = 1) {
    form.isChanged = false
    if (page.shown.value) await page.stack.back(pages)
  }

  return {
    t,
    form,
    rows,
    state,
    row,
    isView,
    isOld,
    rights,
    load,
    change(changed: Partial<GoodsForm>) {
      form.change(changed)
      isSaved.value = false
    },
    isSaved,
    async save() {
      if (!form.isSound()) return
      isSaved.value = await run(t('saving', '保存中'), store, t('SaveSuccess', '保存成功'))
      if (isSaved.value) form.isChanged = false
    },
    /** What the form holds must have been saved; what is only looked at has been. */
    async send() {
      if (!saved.value || (!isView && !isSaved.value)) return toast(t('saveFirst', '请先保存'))
      // A new one leads past the choice of its kind, back to the list.
      if (await run(t('sending', '送审中'), () => api.sendApplication(saved.value!), t('sentForReview', '送审成功')))
        await leave(isOld ? 1 : 2)
    },
    async withdraw() {
      if (await run(t('loading', '加载中'), () => api.withdrawApplication(saved.value!), t('withdrawn', '反送审成功')))
        await leave()
    },
    async remove() {
      if (
        await run(
          t('requesting', '请求中'),
          () => api.deleteApplication(saved.value!.id),
          t('deleteSuccess', '删除成功'),
        )
      )
        await leave(isOld ? 1 : 2)
    },
  }
}

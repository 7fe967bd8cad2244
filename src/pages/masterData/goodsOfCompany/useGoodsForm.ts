import { computed, ref, shallowRef } from 'vue'
import { showError, useTexts } from '@/api'
import { isWithMaker } from '@/bills/review'
import { mayBeDone, orNothing, refreshSet } from '@/changes'
import { tellFailure } from '@/components'
import { toast, usePage, withLoading } from '@/platform'
import { useRecordForm } from '@/records'
import { useScanner } from '@/scan'
import { formOfListRow, formOfKnownGoods, applicationForNewGoods, rowsOf, type GoodsForm } from './fields'
import * as api from './goodsFormApi'
import type { Application, GoodsKind, KnownGoods } from './goodsFormApi'
import { choose, useOptions } from './options'
import { useApplication } from './useApplication'

/** Runs a step and shows its error or success. Returns whether it succeeded. */
async function run(text: string, work: () => Promise<unknown>, successText: string) {
  try {
    await withLoading(text, work)
  } catch (error) {
    if (mayBeDone(error)) refreshSet()
    showError(error)
    return false
  }
  refreshSet()
  toast(successText)
  return true
}

/** One application for goods: new, still to be sent, or only to be looked at. */
export function useGoodsForm() {
  const page = usePage()
  const t = useTexts('BasicDataAPP', 'ShopTools')
  const isOld = page.query.flag('editFlag')
  /** The application as the list has it: every value is a text. */
  const row: Partial<Record<string, string>> = isOld
    ? Object.fromEntries(Object.keys(page.query.raw).map((name) => [name, page.query.text(name)]))
    : {}
  const isView = isOld && (!isWithMaker(Number(row.status)) || !Number(row.operationId))
  const applicant = { id: page.query.number('ouId'), code: page.query.text('ouCode') }

  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const kind = shallowRef<GoodsKind>()
  const knownGoods = shallowRef<KnownGoods>()
  const rights = shallowRef<Partial<Record<string, boolean>>>({})
  /** The application as the gateway has it: this is sent for review. */
  const filedApplication = shallowRef<Pick<Application, 'id'> | undefined>(
    isOld ? (row as unknown as Application) : undefined,
  )
  const isSaved = ref(false)

  const fields = computed(() => (kind.value?.goodsFieldsList ?? []).filter(({ isShow }) => isShow))
  const { options, loadOptions } = useOptions(fields)
  const scanner = useScanner(({ code }) => lookUp(code), { enableFocusLock: false })
  const rows = computed(() =>
    rowsOf(fields.value, {
      t,
      lookUp,
      scan: scanner.initNativeScan,
      async clear() {
        await form.show({})
        fillForm({}, undefined)
      },
      choose: (field, option) => choose(field, option, t),
      isLocked: () => !!knownGoods.value,
      hasCode: () => !!filedApplication.value,
      optionsOf: ({ fieldName }) => options.value[fieldName] ?? [],
    }),
  )
  const form = useRecordForm<GoodsForm>({
    record: {},
    rows,
    t,
    isEditable: () => !isView && state.value === 'ready',
    about: 'address',
    /** After a reload, finds out whether the chain already has the goods, since their data can't be changed then. */
    async resume({ productCode }) {
      if (filedApplication.value || !productCode) return
      const goods = await orNothing(api.getGoods(String(productCode)))
      if (goods?.productId) knownGoods.value = goods
    },
  })

  const application = useApplication({
    page,
    t,
    form,
    fields,
    kind,
    knownGoods,
    filedApplication,
    applicant,
    row,
  })

  function fillForm(record: GoodsForm, goods: KnownGoods | undefined) {
    form.record = record
    knownGoods.value = goods
    form.isChanged = Object.keys(record).length > 0
    isSaved.value = false
  }

  /** Fills the form with what the chain has under a code. */
  async function lookUp(code: string) {
    if (!code || filedApplication.value || knownGoods.value) return
    form.change({ productCode: code })
    const goods = await withLoading(t('loading', '加载中'), () => api.getGoods(code)).catch(showError)
    if (goods?.productId) fillForm({ ...formOfKnownGoods(fields.value, goods) }, goods)
  }

  async function load() {
    state.value = 'loading'
    form.failure = undefined
    try {
      const [loadedKind, loadedRights] = await Promise.all([
        api.getKind(page.query.number('basGoodsKindId')),
        api.applicationRights().catch(() => ({})),
      ])
      kind.value = loadedKind
      rights.value = loadedRights ?? {}
      const initialForm = isOld
        ? formOfListRow(fields.value, row as Record<string, string>, await api.getGoodsDetail(row.id!))
        : {}
      if (isOld) application.begin(applicationForNewGoods(initialForm, loadedKind, applicant, row))
      await form.show(initialForm)
      state.value = 'ready'
      if (!isView) loadOptions(loadedKind)
    } catch (error) {
      state.value = 'failed'
      form.failure = error
      tellFailure(error)
    }
  }
  // A form is only needed to change the application.
  if (isView) state.value = 'ready'
  else void load()

  /** Like `application.isRead`, but an application that is only shown needs no check, because nobody can change it. */
  const isRead = (step: string, isRemoval?: boolean) => isView || application.isRead(step, isRemoval)
  /** Returns to the list, skipping the page on which the kind of a new application was chosen. */
  async function leave() {
    form.isChanged = false
    const isBelow = page.stack.pages.at(-2)?.route.endsWith('/selectCategory')
    if (page.isShown.value) await page.stack.back(isBelow ? 2 : 1)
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
      isSaved.value = await application.store()
      if (!isSaved.value) return
      refreshSet()
      toast(t('SaveSuccess', '保存成功'))
    },
    /** Sends the application for review. Its form must be saved first, unless the application is only shown. */
    async send() {
      if (!filedApplication.value || (!isView && !isSaved.value)) return toast(t('saveFirst', '请先保存'))
      if (!(await isRead(t('Send', '送审')))) return
      if (
        await run(
          t('sending', '送审中'),
          () => api.sendApplication(filedApplication.value!),
          t('sentForReview', '送审成功'),
        )
      )
        await leave()
    },
    async withdraw() {
      if (
        await run(
          t('loading', '加载中'),
          () => api.withdrawApplication(filedApplication.value!),
          t('withdrawn', '反送审成功'),
        )
      )
        await leave()
    },
    async remove() {
      if (
        (await isRead(t('Delete', '删除'), true)) &&
        (await run(
          t('requesting', '请求中'),
          () => api.deleteApplication(filedApplication.value!.id),
          t('deleteSuccess', '删除成功'),
        ))
      )
        await leave()
    },
  }
}

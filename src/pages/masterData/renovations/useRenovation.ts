import { computed, ref, shallowRef, watch } from 'vue'
import { ServerError, showError, useTexts, type Text } from '@/api'
import { statusText } from '@/bills/review'
import { useChainRights, useChainSteps, type ChainRight } from '@/chain'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { useRecord } from '@/records'
import { useScope } from '@/store'
import { renovationFaults } from './checks'
import { linkedAddress, linksOf, type Links } from './links'
import { renovationKind, type Renovation } from './renovation'
import { photosRow, sectionsOf } from './rows'
import { isOpen, stages, type PageMode, type StageName } from './stages'

/** A document of a renovation on its page, with the steps from writing to review. */
export function useRenovation(stage: StageName, mode: PageMode) {
  const { document, noun, tellsWhenSent } = stages[stage]
  const page = usePage()
  const t = useTexts('BasicDataAPP', 'ShopTools')
  const rights = useChainRights(document)
  const isNew = mode === 'add'
  const sections = sectionsOf(stage)
  const rows = sections.flatMap((section) => section.rows)
  /** The next step decides which fields must be filled. */
  let purpose: 'save' | 'send' = 'save'
  const isUnsaved = ref(isNew && !page.query.number('id'))

  function getContext(): Partial<Renovation> | undefined {
    if (stage !== 'apply' || !isNew) return page.query.json('shop')
    const { ouId, ouName, shop } = useScope()
    return {
      ouId,
      ouName,
      billType: page.query.number('addType') === 2 ? 2 : 1,
      ...(shop && { shopId: shop.id, shopName: shop.name }),
    }
  }
  const kind = renovationKind(stage, isNew, getContext())
  const record: ReturnType<typeof useRecord<Renovation>> = useRecord<Renovation>({
    ...kind,
    rows: [...rows, photosRow],
    t,
    /** Saves changes, unless the document was reviewed meanwhile, because it would have to be reviewed again. */
    async update(recordToSave) {
      const { status } = recordToSave
      if (status !== form.record.status) {
        form.record.status = status
        const { languageKey = '', name = String(status) } = statusText(status) ?? {}
        throw new ServerError(t('reviewedMeanwhile', '单据现在是“{0}”，您的修改没有保存', t(languageKey, name)))
      }
      return kind.update(recordToSave)
    },
    isEditable: (now) => mode !== 'review' && isOpen(now),
    faults: (now) =>
      renovationFaults(now, t, { stage, purpose, isNew, isUnsaved: isUnsaved.value, lacks: rights.lacks, rows }),
  })
  const { form, state, id, load } = record
  const takeStep = useChainSteps(document, `/auditShopRenovation${noun}/aud`, record)

  const links = shallowRef<Links>({})
  watch(state, async (now) => {
    if (now !== 'ready' || !id.value || isNew) return
    links.value = await linksOf(stage, { ...form.record, id: id.value }).catch(() => ({}))
  })

  /** Asks before changing a document that is in effect, because the change withdraws its approval. */
  async function confirmChange() {
    if (form.record.status !== 4) return true
    if (!form.isChanged) toast(t('nothingChanged', '没有修改'))
    return form.isChanged && dialogs.confirm(t('sureChangeInEffect', '单据已生效，修改后要重新送审。确定修改吗？'))
  }

  async function save() {
    purpose = 'save'
    if ((await confirmChange()) && (await record.save({ always: true }))) isUnsaved.value = false
  }

  /** Saves the page before it is sent: that is what will be reviewed. */
  async function send() {
    purpose = 'send'
    if (
      !(await confirmChange()) ||
      !(await record.save({ isStep: true })) ||
      !(await record.accepts(t('Send', '送审')))
    )
      return
    const isSent = await takeStep('send', {}, Number(id.value), 1)
    // A new acceptance that couldn't be sent has to be saved once more.
    if (!isSent) isUnsaved.value = isNew && stage === 'acceptance'
    else if (!isNew || tellsWhenSent) toast(t('sentForReview', '送审成功'))
  }

  /** Returns false if the user wants to look at the document again first. */
  async function audit(checkResult: 0 | 1, checkNote: string) {
    if (checkResult && !(await record.accepts(t('Audit', '审核')))) return false
    await takeStep('audit', { checkNote, checkResult }, Number(id.value))
    return true
  }

  const confirmFirst = (right: ChainRight, question: Text, run: () => unknown, destroyLabel?: Text) => async () => {
    if (!rights.may(right)) return
    if (form.isChanged) return toast(t('pleaseSaveFirst', '请先保存页面信息'))
    const [content, destroyText] = [t(...question), destroyLabel && t(...destroyLabel)]
    if (!(await (destroyText ? dialogs.destroy(content, destroyText) : dialogs.confirm(content)))) return
    if (!destroyText || (await record.accepts(destroyText))) await run()
  }

  return {
    t,
    form,
    state,
    id,
    load,
    sections,
    isNew,
    links,
    rights,
    save,
    send,
    isSaved: computed(() => !isUnsaved.value),
    audit,
    antiSend: (checkNote: string) => takeStep('anti/send', { checkNote }),
    retrieve: confirmFirst('Retrieval', ['sureRetrieve', '确定取回？'], () => takeStep('retrieval')),
    antiAudit: confirmFirst('AntiAudit', ['sureAntiAudit', '确定反审核？'], () =>
      takeStep('anti/audit', {}, stage === 'plan' ? Number(id.value) : undefined),
    ),
    makeVoid: confirmFirst('Cancel', ['sureVoid', '确定作废？'], () => takeStep('voided'), ['invalid', '作废']),
    stop: confirmFirst('Stop', ['sureStop', '确定终止？'], () => takeStep('stop'), ['terminate', '终止']),

    async remove() {
      if (
        rights.may('Delete') &&
        (await record.remove(t('sureDeleteBill', '是否确认删除单据'), t('cancelled', '已取消')))
      )
        await page.stack.back()
    },

    async openLinked(targetStage: StageName) {
      const linkedId = links.value[targetStage]
      if (!linkedId) return toast(t('nothingLinked', '无联查单据'))
      try {
        await page.stack.open(
          await withLoading(t('loading', '加载中'), () => linkedAddress(stage, targetStage, linkedId, form.record)),
        )
      } catch (error) {
        showError(error)
      }
    },
  }
}

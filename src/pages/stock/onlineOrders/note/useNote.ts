import { computed, onScopeDispose, reactive } from 'vue'
import { showError } from '@/api'
import { useBillTexts } from '@/bills/texts'
import { mayBeDone, isSame, refreshSet, useSeen } from '@/changes'
import { patch } from '@/common'
import { tellFailure } from '@/components'
import { events, usePage, withLoading } from '@/platform'
import { maskConsignee, noteMasks } from '../consignee'
import type { CertificateChanges } from '../details/certificates'
import { factsOfNote, fetchNote, nextStep, stageOf, type NoteFields, type OmniNote } from '../omniNote'

/** One online order in its current state. `useNoteSave` saves its changes, `useNoteActions` adds the actions on it. */
export function useNote() {
  const page = usePage()
  const t = useBillTexts()
  const id = page.query.number('id') || 0
  const state = reactive({
    parameter: undefined as OmniNote | undefined,
    /** The order with its consignee as it came. */
    original: undefined as OmniNote | undefined,
    /** The fields that can be changed, as they were stored when the user was shown them. */
    shown: {} as NoteFields,
    checkSuccessState: false,
    /** Whether anything must be saved. `isEdited` only covers what the user has entered. */
    modifyState: false,
    isEdited: false,
    certificates: undefined as CertificateChanges | undefined,
    originWaybillCode: '',
    /** The pickup code that the customer shows. The order may have been found by it. */
    goodsCode: page.query.text('pickupCode'),
    failed: undefined as unknown,
    /** The last action got no answer, and nobody could look whether it was done. */
    isUnsure: false,
    /** The goods have gone, though the order may not say so yet. */
    hasGone: false,
  })

  const seen = useSeen((note: OmniNote) => factsOfNote(note, t))

  function show({ note, fields, isReviewed, isFilled }: Awaited<ReturnType<typeof fetchNote>>) {
    const [parameter] = maskConsignee([note], noteMasks)
    patch(state, {
      parameter,
      original: note,
      shown: fields,
      checkSuccessState: isReviewed,
      originWaybillCode: parameter.waybillCode ?? '',
      failed: undefined,
      isUnsure: false,
      isEdited: false,
      certificates: undefined,
      // A robot's order is opened by its number, which isn't a customer's pickup code.
      goodsCode: state.goodsCode === note.billCode ? '' : state.goodsCode,
      modifyState: isFilled && !!parameter.deliveryShopName && parameter.dispatchStatus !== 2,
    })
  }

  /** `isBehind`: the order is loaded after a step that failed, so the user hasn't read yet what has changed. */
  async function load(isBehind: boolean) {
    try {
      const noteData = await withLoading(t('loading', '加载中'), () => fetchNote(id))
      show(noteData)
      if (!isBehind) seen.show(noteData.note)
    } catch (error) {
      // An order on the screen stays there.
      if (state.parameter) return showError(error)
      state.failed = error
      tellFailure(error)
    }
  }

  const loadData = () => load(false)

  async function attempt(text: string, work: () => Promise<unknown>): Promise<'done' | 'refused' | 'unanswered'> {
    try {
      await withLoading(text, work)
      return 'done'
    } catch (error) {
      showError(error)
      return mayBeDone(error) ? 'unanswered' : 'refused'
    }
  }

  /** Runs an action that must not be done twice. After a failure the order is loaded again, to show what is left to do. */
  async function act(text: string, work: () => Promise<unknown>) {
    const outcome = await attempt(text, work)
    if (outcome === 'unanswered') state.isUnsure = true
    if (outcome !== 'done') await load(true)
    return outcome === 'done'
  }
  /** Runs an action that can simply be tried again. */
  const look = async (text: string, work: () => Promise<unknown>) => (await attempt(text, work)) === 'done'

  /** Whether a step may be done to the order as it is now: what the user hasn't read is shown first. */
  async function accepts(step: string) {
    let noteData: Awaited<ReturnType<typeof fetchNote>> | undefined
    await look(t('loading', '加载中'), async () => (noteData = await fetchNote(id)))
    if (!noteData) return false
    const isMeant = await seen.accepts(noteData.note, step, t)
    if (!isSame(noteData.note, state.original)) show(noteData)
    return isMeant
  }

  const stage = computed(() => (state.hasGone ? 'shipped' : state.parameter && stageOf(state.parameter)))
  /** The step at the foot of an open order; its other steps are under "更多". */
  const step = computed(() =>
    stage.value === 'open' ? nextStep(state.parameter!, state.checkSuccessState) : undefined,
  )

  let timer: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(timer))
  /** The goods have gone. The order may take a moment to say so. */
  async function shipped() {
    state.hasGone = true
    refreshSet()
    await loadData()
    if (state.parameter && stageOf(state.parameter) !== 'shipped') timer = setTimeout(loadData, 1000)
  }

  events.on('checkSuccess', (checked, isShipped) => {
    if (checked === id && isShipped) state.hasGone = true
  })

  return { id, t, page, state, stage, step, seen, accepts, loadData, act, look, shipped }
}
export type Note = ReturnType<typeof useNote>

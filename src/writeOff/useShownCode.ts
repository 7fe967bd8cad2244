import { ref, shallowRef } from 'vue'
import { showError, type Translate } from '@/api'
import { useSeen } from '@/changes'
import { usePage } from '@/platform'
import { answerScan } from '@/scan'
import { stateOfCode, forgetWriteOff, type CodeState } from './codeState'
import type { CodeService, Found } from './codeService'
import { rowsOf } from './rows'
import { remind } from './useCodeCheck'

/** The code on the screen, and what it stands for. */
export function useShownCode(service: CodeService, t: Translate) {
  const { query, shown } = usePage()
  const code = ref(query.text('code'))
  const data = shallowRef<Found>()
  const reason = ref('')
  /** "failed" means that the state of the code is unknown. */
  const state = ref<'asking' | 'failed' | CodeState['state']>('asking')
  const seen = useSeen((found: Found) => rowsOf(found, t).map(([label, text]) => ({ key: label, label, text })))
  /** The number of the latest request. Older responses are ignored, because another code may be shown by now. */
  let latest = 0

  function show(now: CodeState) {
    data.value = now.found ?? data.value
    reason.value = now.reason
    state.value = now.state
    seen.show(data.value ?? {})
    if (now.state === 'done') succeed()
  }

  function succeed() {
    const own = ++latest
    const done = code.value
    forgetWriteOff(service, done)
    state.value = 'done'
    answerScan('success')
    // Loads when and where the code was used. That it can't be used any more is expected here.
    service.lookUp(done).then(
      ({ resultInfo }) => own === latest && resultInfo && (data.value = resultInfo),
      () => {},
    )
  }

  async function ask(next = code.value) {
    const own = ++latest
    if (next !== code.value) data.value = undefined
    code.value = next
    state.value = 'asking'
    try {
      const now = await stateOfCode(service, next, t)
      if (own !== latest) return
      if (now.state === 'refused') data.value = undefined
      show(now)
      // Only the visible page reports a refusal. After a reload, pages below another page look up their codes, too.
      if (now.state !== 'refused' || !shown.value) return
      answerScan('error')
      await remind(now.reason, t)
    } catch (error) {
      if (own !== latest) return
      state.value = 'failed'
      showError(error)
    }
  }

  return {
    code,
    data,
    reason,
    state,
    seen,
    show,
    succeed,
    ask,
    isShown: (asked: string) => shown.value && code.value === asked,
    /** An earlier try, whose answer nobody waited for, has succeeded meanwhile: then a used code isn't a refusal. */
    wentThrough: (asked: string) => state.value === 'done' && code.value === asked,
  }
}
export type ShownCode = ReturnType<typeof useShownCode>

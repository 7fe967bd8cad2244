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
  const { query, isShown } = usePage()
  const code = ref(query.text('code'))
  const data = shallowRef<Found>()
  const reason = ref('')
  /** "failed" means that the state of the code is unknown. */
  const state = ref<'asking' | 'failed' | CodeState['state']>('asking')
  const seen = useSeen((found: Found) => rowsOf(found, t).map(([label, text]) => ({ key: label, label, text })))
  /** The number of the latest request. Older responses are ignored, because another code may be shown by now. */
  let latestRequestNo = 0

  function show(codeState: CodeState) {
    data.value = codeState.found ?? data.value
    reason.value = codeState.reason
    state.value = codeState.state
    seen.show(data.value ?? {})
    if (codeState.state === 'done') succeed()
  }

  function succeed() {
    const requestNo = ++latestRequestNo
    const usedCode = code.value
    forgetWriteOff(service, usedCode)
    state.value = 'done'
    answerScan('success')
    // Loads when and where the code was used. That it can't be used any more is expected here.
    service.lookUp(usedCode).then(
      ({ resultInfo }) => requestNo === latestRequestNo && resultInfo && (data.value = resultInfo),
      () => {},
    )
  }

  async function ask(requestedCode = code.value) {
    const requestNo = ++latestRequestNo
    if (requestedCode !== code.value) data.value = undefined
    code.value = requestedCode
    state.value = 'asking'
    try {
      const codeState = await stateOfCode(service, requestedCode, t)
      if (requestNo !== latestRequestNo) return
      if (codeState.state === 'refused') data.value = undefined
      show(codeState)
      // Only the visible page reports a refusal. After a reload, pages below another page look up their codes, too.
      if (codeState.state !== 'refused' || !isShown.value) return
      answerScan('error')
      await remind(codeState.reason, t)
    } catch (error) {
      if (requestNo !== latestRequestNo) return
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
    isShown: (asked: string) => isShown.value && code.value === asked,
    /** An earlier try, whose answer nobody waited for, has succeeded meanwhile: then a used code isn't a refusal. */
    wentThrough: (asked: string) => state.value === 'done' && code.value === asked,
  }
}
export type ShownCode = ReturnType<typeof useShownCode>

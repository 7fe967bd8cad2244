import { reactive } from 'vue'
import { useTyped } from '@/changes'
import { toast } from '@/platform'
import { useStoreTexts } from './texts'

export interface Opinion {
  isPass: boolean
  text: string
}

/** Asks a reviewer for a comment. The typed text stays until it has been accepted, also after a refusal. */
export function useOpinion() {
  const t = useStoreTexts()
  let answer: ((opinion?: Opinion) => void) | undefined
  function end(opinion?: Opinion) {
    asking.isOpen = false
    answer?.(opinion)
    answer = undefined
  }
  const asking = reactive({
    isOpen: false,
    text: '',
    /** Resolves to undefined when the reviewer closes the form. */
    ask: () =>
      new Promise<Opinion | undefined>((resolve) => {
        answer = resolve
        asking.isOpen = true
      }),
    choose(isPass: boolean) {
      const text = asking.text.trim()
      if (!isPass && !text) return toast(t('rejectionReasonRequired', '请输入不通过的原因'))
      end({ isPass, text })
    },
    mayClose: (): Promise<boolean> => typed.mayReplace(),
    close() {
      asking.text = ''
      end()
    },
    served: () => void (asking.text = ''),
  })
  const typed = useTyped({
    about: 'address',
    held: () => asking.text || undefined,
    question: false,
    part: 'opinion ',
    t,
  })
  asking.text = typed.own() ?? ''
  return asking
}
export type Asking = ReturnType<typeof useOpinion>

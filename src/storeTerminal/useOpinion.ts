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
  let resolveOpinion: ((opinion?: Opinion) => void) | undefined
  function end(opinion?: Opinion) {
    form.isOpen = false
    resolveOpinion?.(opinion)
    resolveOpinion = undefined
  }
  const form = reactive({
    isOpen: false,
    text: '',
    /** Resolves to undefined when the reviewer closes the form. */
    ask: () =>
      new Promise<Opinion | undefined>((resolve) => {
        resolveOpinion = resolve
        form.isOpen = true
      }),
    choose(isPass: boolean) {
      const text = form.text.trim()
      if (!isPass && !text) return toast(t('rejectionReasonRequired', '请输入不通过的原因'))
      end({ isPass, text })
    },
    mayClose: (): Promise<boolean> => typed.mayReplace(),
    close() {
      form.text = ''
      end()
    },
    served: () => void (form.text = ''),
  })
  const typed = useTyped({
    about: 'address',
    held: () => form.text || undefined,
    question: false,
    part: 'opinion ',
    t,
  })
  form.text = typed.takeOwn() ?? ''
  return form
}
export type Asking = ReturnType<typeof useOpinion>

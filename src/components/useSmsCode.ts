import { computed, onScopeDispose, reactive } from 'vue'
import { ServerError, showError, useTexts, type Text } from '@/api'
import { patch } from '@/common'
import { toast, withLoading } from '@/platform'

interface SmsCodeOptions {
  /** Why no code can be sent yet. */
  fault?: () => string | undefined
  /** Sends a code; the message it returns is shown. */
  sendCode: () => Promise<string | void>
  /** Checks the code: an error is shown under the field. */
  check?: (code: string) => Promise<unknown>
  /** Shown in place of the back end's message when the code is wrong. */
  wrongCodeText?: Text
  /** The button's texts: before sending, and while these seconds are left. */
  labels?: [ready: Text, waiting: Text]
}

/** A code that is sent to a phone: requested at most once a minute, typed, and checked. `SmsCodeField` shows it. */
export function useSmsCode({ fault, sendCode, check, wrongCodeText, labels }: SmsCodeOptions) {
  const t = useTexts('HomePageAPP')
  let timer: ReturnType<typeof setInterval> | undefined
  let sending = false
  function stop() {
    clearInterval(timer)
    field.left = -1
  }
  onScopeDispose(stop)

  const field = reactive({
    code: '',
    fault: '',
    /** Seconds until another code can be requested; -1 when it can. */
    left: -1,
    label: computed((): string =>
      field.left < 0
        ? t(...(labels?.[0] ?? ['getSmsCode', '获取验证码']))
        : t(...(labels?.[1] ?? ['smsCodeAgain', '{0}s后重新发送']), field.left),
    ),
    stop,
    clear: () => patch(field, { code: '', fault: '' }),

    async send() {
      if (field.left >= 0 || sending) return
      const text = fault?.()
      if (text) return toast(text)
      sending = true
      try {
        const message = await withLoading(t('sendingCode', '发送中...'), sendCode)
        if (message) toast(message)
        field.left = 60
        timer = setInterval(() => (field.left ? field.left-- : stop()), 1000)
      } catch (error) {
        showError(error)
      } finally {
        sending = false
      }
    },

    /** Returns whether the code is right. */
    async check() {
      if (!field.code) toast(t('typeSmsCode', '请输入验证码'))
      if (!field.code) return false
      try {
        await withLoading('', async () => check?.(field.code))
        return true
      } catch (error) {
        // Only a refusal by the service means that the code is wrong.
        if (error instanceof ServerError && error.outcome === 'refused')
          field.fault = wrongCodeText ? t(...wrongCodeText) : error.message
        else showError(error)
        return false
      }
    },
  })
  return field
}

export type SmsCode = ReturnType<typeof useSmsCode>

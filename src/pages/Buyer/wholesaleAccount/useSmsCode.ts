import { computed, onScopeDispose, reactive } from 'vue'
import { showError } from '@/api'
import { toast, withLoading } from '@/platform'
import { gateway, isPhone } from './accounts'

interface Request {
  phone: string
  /** What the code is for. */
  verifyInterface: string
  customerIds?: number[]
}

/** A code that goes to a phone: asked for once a minute, typed, and checked. */
export function useSmsCode(request: () => Request) {
  let timer: ReturnType<typeof setInterval> | undefined
  function stop() {
    clearInterval(timer)
    field.left = -1
  }
  onScopeDispose(stop)

  const field = reactive({
    code: '',
    fault: '',
    /** Seconds until another code may be asked for; -1 when it may. */
    left: -1,
    label: computed((): string => (field.left < 0 ? '发送验证码' : `${field.left}秒后重试`)),
    stop,
    clear: () => Object.assign(field, { code: '', fault: '' }),

    async send() {
      if (field.left >= 0) return
      const { phone } = request()
      if (!isPhone(phone)) return toast(phone ? '请输入正确的电话号码' : '请输入电话号码')
      try {
        const { message } = await withLoading('', () => gateway.post('/customer/send/phone/code', { customerIds: [], ...request() }))
        if (message) toast(message)
        field.left = 60
        timer = setInterval(() => (field.left ? field.left-- : stop()), 1000)
      } catch (error) {
        showError(error)
      }
    },

    /** Answers whether the code is right; a wrong one is said under the field. */
    async check() {
      if (!field.code) toast('请输入验证码')
      if (!field.code) return false
      try {
        await withLoading('', () => gateway.post('/customer/check/phone/code', { customerIds: [], ...request(), code: field.code }))
        return true
      } catch (error) {
        if ((error as { outcome?: string }).outcome === 'refused') field.fault = '验证码错误'
        else showError(error)
        return false
      }
    },
  })
  return field
}

export type SmsCode = ReturnType<typeof useSmsCode>

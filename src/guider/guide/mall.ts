import { request, ServerError } from '@/api'
import { safeJsonParse } from '@/common'
import { kept } from '@/store'
import { guide } from './session'

interface Reply<T> {
  code?: number | string
  login?: string
  /** For a list: whether there is another page. */
  hasmore?: boolean
  datas?: T & { error?: string | { msg?: string } }
}

/**
 * Sends a request to the online mall of the guide's shops, which expects forms and has its own format of answers. A refusal is
 * thrown with the mall's message.
 */
export async function mall<T>(
  op: string,
  fields: Record<string, string | number | undefined>,
  {
    act = 'im_info',
    page = '',
    more = {} as Record<string, string>,
    method = 'POST' as 'GET' | 'POST',
    openly = false,
  } = {},
): Promise<T> {
  const { mallUrl } = kept.guiderMess.get() ?? {}
  if (!mallUrl) throw new ServerError('还没有开通线上商城')
  const form = Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value ?? '')]))
  const address = `${mallUrl}/mobile/index.php?${new URLSearchParams({ act, op, ...more, ...(page && { curpage: page }) })}`
  async function ask() {
    const { data } = await request(method, address, method === 'GET' ? form : new URLSearchParams(form), {
      as: openly ? 'nobody' : 'guide',
      quiet: true,
    })
    // The mall may send its JSON as plain text.
    return safeJsonParse<Reply<T>>(data, {})
  }
  let reply = await ask()
  // An expired token is reported with status 200.
  const hasRunOut = reply.datas?.error === '请登录' && reply.login === '0'
  if (hasRunOut && !openly && (await guide.renew())) reply = await ask()
  const { code, datas, hasmore } = reply
  if (Number(code) === 200 && datas !== undefined) return hasmore === undefined ? datas : { ...datas, hasmore }
  const error = datas?.error
  throw new ServerError((typeof error === 'string' ? error : error?.msg) || '商城没有应答', reply)
}

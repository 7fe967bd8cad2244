import { call, ReportedError, ServerError, useTexts } from '@/api'
import { outcomeOf } from '@/changes'
import { kept, state } from '@/store'
import { maskSecrets } from './maskSecrets'
import { hasMemberSystem, memberAddress } from './parameters'

/** The reply of the member system. `code` 0 means done. The answer is in `resultInfo` or `data`. */
export interface Reply {
  code: number
  msg: string
  resultInfo?: unknown
  data?: unknown
  totalCount?: number
}

interface Operation<Question extends unknown[], Answer> {
  body: (...question: Question) => object
  /** The answer where the chain has no member system: nobody is asked, and the till goes on. */
  closed: Answer
  /** Takes the answer out of the reply; the usual place is `resultInfo`. */
  answer?: (reply: Reply) => Answer
  /** Decides which calls the chain's log gets. refusals: calls that never arrived are left out. */
  log?: 'all' | 'refusals' | 'nothing'
  /** The operation is done, whatever the code of its reply says. */
  unchecked?: true
  /** The code that a reply stands for, if the service returns none, or one of its own. */
  codeOf?: (reply: Partial<Reply>) => number
  isOpen?: (...question: Question) => boolean
}

/** The longest time (ms) that a customer can wait. */
const timeout = 20_000

/** The till's login, read anew for each call. */
export function codes() {
  const { groupCode, groupId } = kept.USER_INFO.get() ?? {}
  const login = state.posLogin ?? {}
  return {
    groupCode,
    groupId,
    ouId: login.organizationID,
    ouCode: login.organizationalCode,
    shopId: login.shopID,
    shopCode: login.shopCode,
    areaCode: login.opAreaCode || state.otherStoreInformation?.opAreaCode || '',
  }
}

/** The codes that say whose members are meant: here the organisation's, in `shop` the shop's. */
export const organisation = () => {
  const { groupCode, ouCode } = codes()
  return { groupCode, ouCode }
}
export const shop = () => {
  const { groupCode, ouCode, shopCode } = codes()
  return { groupCode, ouCode, shopCode }
}

/** Notes a call in the chain's log, where it has a member system. */
export function logCrmCall(requestUrl: string, isSuccess: boolean, request: unknown, response: unknown) {
  if (!hasMemberSystem()) return
  const { groupId, ouId, shopId } = codes()
  const [requestData, responseData] = [request, response].map((value) => JSON.stringify(maskSecrets(requestUrl, value)))
  const record = {
    groupId,
    ouId,
    shopId,
    billCode: '',
    billTypeId: '',
    requestUrl,
    requestData,
    responseData,
    isSuccess,
  }
  call.post('retailPort', 'CrmBillSyncLog/Create', record, { quiet: true }).catch(() => {})
}

/**
 * Makes a function of an operation of the member system. It returns the answer, or throws the system's message. The
 * calls that `log` names are noted in the chain's log, in the background.
 */
export function operation<Question extends unknown[], Answer>(
  name: string,
  { body, closed, log = 'all', ...options }: Operation<Question, Answer>,
) {
  return async (...question: Question): Promise<Answer> => {
    if (!(options.isOpen ?? hasMemberSystem)(...question)) return closed
    const requestBody = body(...question)
    let requestUrl = `/${name}`
    const note = (isSuccess: boolean, response: unknown) =>
      void logCrmCall(requestUrl, isSuccess, requestBody, response)
    let reply: Reply
    try {
      requestUrl = (await memberAddress()) + requestUrl
      if (!/^https?:\/\//.test(requestUrl)) throw new ReportedError('', 'refused', 0)
      const query = `?GroupId=${encodeURIComponent(codes().groupId ?? '')}`
      const rawReply = await call.post<Reply & { errCode?: number; errMsg?: string }>(
        requestUrl as 'http',
        query,
        requestBody,
        {
          unwrap: 'body',
          quiet: true,
          timeout,
        },
      )
      // The service for accounts names code and message in its own way.
      const code = (rawReply?.code ?? rawReply?.errCode) as number
      reply = {
        ...rawReply,
        code: options.codeOf?.({ ...rawReply, code }) ?? code,
        msg: rawReply?.msg ?? rawReply?.errMsg ?? '',
      }
      if (typeof reply?.code !== 'number') throw new ServerError('', reply, 'unknown')
    } catch (error) {
      if (log === 'all') note(false, (error as Error).message)
      if (error instanceof ReportedError && error.status === 401) throw error
      const t = useTexts('MPOS')
      throw new ServerError(
        (error instanceof ServerError && error.message) ||
          t('memberSystemSilent', '会员系统没有应答，请再试一次。销售时可先不用会员优惠'),
        undefined,
        outcomeOf(error),
      )
    }
    if (reply.code !== 0 && !options.unchecked) {
      const refusal = { message: reply.msg, details: reply.msg }
      if (log !== 'nothing') note(false, log === 'all' ? refusal : reply.msg)
      throw new ServerError(reply.msg || useTexts('MPOS')('operationFailed', '操作失败'), refusal)
    }
    if (log !== 'nothing') note(true, reply)
    return options.answer ? options.answer(reply) : (reply.resultInfo as Answer)
  }
}

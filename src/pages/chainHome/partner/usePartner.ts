import { onScopeDispose, ref, shallowRef } from 'vue'
import { addressIn, isPartner, safeUrl, session, settings } from '@/api'
import { chain } from '@/chain'
import { isRefusal } from '@/changes'
import { serverTime } from '@/common'
import { tellFailure } from '@/components'
import { dialogs, withLoading, type PageQuery } from '@/platform'
import { kept } from '@/store'

const checkInterval = 600_000
/** A token with less than this left, in ms, is renewed. */
const earlyRefresh = 180_000
const reloadWait = 2000
/** The time after which a renewal without an answer is tried again (ms). */
const retryWait = 10_000

interface Token {
  token: string
  tokenExpirationTimestamp?: number
  /** The time until which a new token can be had without signing in again. */
  refreshExpirationTimestamp?: number
}

/** The partner's address as in the menu. What follows an "&" in it has arrived as parameters of this page, so it is added again. */
function partnerLink(query: PageQuery) {
  const otherParameters = Object.entries(query.raw)
    .filter(([name]) => name !== 'link')
    .map((pair) => pair.join('='))
  return [addressIn(query, 'link'), ...otherParameters].join('&')
}

const partnerAddress = (link: string, token: string, now: number) =>
  `${link}${link.includes('?') ? '&' : '?'}token=${encodeURIComponent(token)}&source=${encodeURIComponent(settings.partnerSource)}&t=${now}`

/** A partner's web app with a token of its own, which is renewed for as long as the page is open. */
export function usePartner(query: PageQuery, byApp: boolean) {
  const link = safeUrl(partnerLink(query))
  const address = ref<string>()
  const state = ref<'closed' | 'open' | 'stranger' | 'outside'>('closed')
  const failure = shallowRef<unknown>()
  let expiresAt = 0
  let renewableUntil = 0
  let isRefreshing = false
  let isLeft = false
  let retry: ReturnType<typeof setTimeout> | undefined

  async function takeToken() {
    const { data } = await chain('owner').get<Token>(
      '/WanDianZhang/getToken',
      { token: kept.token.get(), appWdz: true },
      { isExact: true, quiet: true },
    )
    expiresAt = data.tokenExpirationTimestamp ?? 0
    renewableUntil = data.refreshExpirationTimestamp ?? 0
    address.value = partnerAddress(link!, data.token, serverTime().getTime())
    state.value = 'open'
  }

  async function open() {
    if (!link || !isPartner(link)) return void (state.value = 'stranger')
    if (!byApp) return void (state.value = 'outside')
    failure.value = undefined
    await takeToken().catch((error) => {
      failure.value = error
      tellFailure(error)
    })
  }

  async function handleExpiry() {
    if (isLeft) return
    await dialogs.alert({ title: '登录已过期', content: '您的登录已过期，请重新登录' })
    // A new token follows when the page is seen again.
    state.value = 'closed'
    void session.signInNeeded()
  }

  async function refresh() {
    if (isRefreshing) return
    isRefreshing = true
    clearTimeout(retry)
    try {
      await takeToken()
      if (isLeft) return
      await withLoading('刷新中...', () => new Promise((done) => setTimeout(done, reloadWait)))
    } catch (error) {
      // A bad connection must not close a form that somebody has begun to fill in.
      if (!isLeft && !isRefusal(error) && serverTime().getTime() < expiresAt) retry = setTimeout(refresh, retryWait)
      else void handleExpiry()
    } finally {
      isRefreshing = false
    }
  }

  function check() {
    if (isRefreshing || !expiresAt || !renewableUntil) return
    if (serverTime().getTime() >= renewableUntil) void handleExpiry()
    else if (expiresAt - serverTime().getTime() < earlyRefresh) void refresh()
  }

  const timer = setInterval(check, checkInterval)
  onScopeDispose(() => {
    isLeft = true
    clearInterval(timer)
    clearTimeout(retry)
  })

  return {
    address,
    state,
    failure,
    open,
    /** Takes messages from the partner's page. Any other page in its frame is ignored. */
    handleMessages(messages: unknown, origin: string, close: () => unknown) {
      if (origin !== new URL(link!).origin) return
      for (const { type } of [messages].flat() as { type?: string }[]) {
        if (type === 'closePage') void close()
        if (type === 'tokenExpired') void refresh()
        if (type === 'tokenWillExpire') check()
      }
    },
  }
}

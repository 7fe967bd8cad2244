import { isIP } from 'node:net'

const nameOf = (address: string) =>
  URL.canParse(address) ? new URL(address).hostname.replace(/^\[(.*)\]$/, '$1') : undefined

/**
 * Whether a page may print here and see other users' papers: only pages from localhost, or from the requested address.
 * Any other name than "localhost" may have been pointed at this machine by somebody else, and is refused.
 */
export function mayAsk({ host, origin }: { host?: string; origin?: string }) {
  const hostName = nameOf(`http://${host}`)
  if (!hostName || (hostName !== 'localhost' && !isIP(hostName))) return false
  const asker = origin === undefined ? hostName : nameOf(origin)
  return asker === 'localhost' || asker === hostName
}

/**
 * The content policy of a printed sheet: only its own script may run, whatever the job contains, and only the app may
 * show it as a preview.
 */
export function policyFor(host = '') {
  const apps = ['localhost', nameOf(`http://${host}`)].flatMap((name) => [`http://${name}:*`, `https://${name}:*`])
  return [
    "default-src 'self'",
    "style-src 'self' 'unsafe-inline'",
    'img-src * data:',
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    `frame-ancestors 'self' ${[...new Set(apps)].join(' ')}`,
  ].join('; ')
}

import type { MiddlewareHandler } from 'hono'

const written = (rules: Record<string, string>) =>
  Object.entries(rules)
    .map(([name, sources]) => `${name} ${sources}`)
    .join('; ')

/** Tenants' hosts and the address of the print service are learnt after the page has loaded. */
const connections = "'self' https: ws: wss: blob: data:"

const pageRules = {
  'default-src': "'self'",
  'script-src': "'self'",
  'style-src': "'self' 'unsafe-inline'",
  'font-src': "'self' data:",
  'img-src': "'self' https: http: data: blob:",
  'media-src': "'self' https: http: blob:",
  'connect-src': connections,
  'frame-src': "'self' https: http: blob:",
  'worker-src': "'self' blob:",
  'object-src': "'none'",
  'base-uri': "'self'",
  'form-action': "'self'",
}

/** What a page may load, as it stands in the built page itself: frames and pictures of the tenant, script only from here. */
export const pagePolicy = written(pageRules)

/**
 * A worker has the policy that comes with its script. The local database, the camera's decoder and the PDF viewer run
 * WebAssembly there; browsers before Chrome 97 know only the older word for it.
 */
const workerPolicy = written({
  'default-src': "'self'",
  'script-src': "'self' 'wasm-unsafe-eval' 'unsafe-eval'",
  'connect-src': connections,
})

const always = {
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Resource-Policy': 'same-origin',
  'Origin-Agent-Cluster': '?1',
  // Scanning needs the camera; websites within the app get none of these.
  'Permissions-Policy': [
    'camera=(self)',
    ...['accelerometer', 'display-capture', 'geolocation', 'gyroscope', 'hid', 'magnetometer', 'microphone', 'midi'],
    ...['payment', 'serial', 'usb'],
  ]
    .map((feature) => (feature.includes('=') ? feature : `${feature}=()`))
    .join(', '),
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
  // For browsers that don't know "frame-ancestors".
  'X-Frame-Options': 'SAMEORIGIN',
  'X-Permitted-Cross-Domain-Policies': 'none',
}

/** What goes with each answer of this server. Whether its host is reached by https alone is for its operator to say. */
export const securityHeaders = (path: string): Record<string, string> => ({
  ...always,
  'Content-Security-Policy': /\.(m?js|ts)$/.test(path) ? workerPolicy : `${pagePolicy}; frame-ancestors 'self'`,
})

/** An answer may have a stricter policy of its own. */
export const secured: MiddlewareHandler = async (context, next) => {
  await next()
  for (const [name, value] of Object.entries(securityHeaders(context.req.path)))
    if (!context.res.headers.has(name)) context.header(name, value)
}

import type { MiddlewareHandler } from 'hono'

const policyText = (rules: Record<string, string>) =>
  Object.entries(rules)
    .map(([name, sources]) => `${name} ${sources}`)
    .join('; ')

/** Any host, since those of the tenant and of the print service are only known after the page has loaded. */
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

/** What a page may load: frames and pictures from anywhere, scripts only from this server. It is also in the built page. */
export const pagePolicy = policyText(pageRules)

/**
 * Workers use the policy of their script. The local database, the camera's decoder and the PDF viewer need WebAssembly,
 * which browsers before Chrome 97 only allow by 'unsafe-eval'.
 */
const workerPolicy = policyText({
  'default-src': "'self'",
  'script-src': "'self' 'wasm-unsafe-eval' 'unsafe-eval'",
  'connect-src': connections,
})

const always = {
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Resource-Policy': 'same-origin',
  'Origin-Agent-Cluster': '?1',
  // The app needs the camera for scanning; websites in its frames get nothing.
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

/** The headers of each answer. HSTS is missing, since only the operator knows whether the host always uses https. */
export const securityHeaders = (path: string): Record<string, string> => ({
  ...always,
  'Content-Security-Policy': /\.(m?js|ts)$/.test(path) ? workerPolicy : `${pagePolicy}; frame-ancestors 'self'`,
})

/** Adds the headers, unless an answer has its own. */
export const secured: MiddlewareHandler = async (context, next) => {
  await next()
  for (const [name, value] of Object.entries(securityHeaders(context.req.path)))
    if (!context.res.headers.has(name)) context.header(name, value)
}

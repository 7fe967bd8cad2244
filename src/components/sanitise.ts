import type { DOMPurify } from 'dompurify'
import { safeUrl } from '@/api'

const tags =
  'a article audio b blockquote br caption center code col colgroup dd del div dl dt em figcaption figure font h1 h2 h3 h4 h5 h6 ' +
  'hr i img li ol p pre s section small source span strike strong sub sup table tbody td tfoot th thead tr u ul video'
/** No class or id: they would reach the app's own styles and scripts. */
const attributes = 'align alt color colspan controls height href poster rowspan size src style title valign width'
/** What an editor sets, and what a card of a chat stands in a row by. Anything that takes a text out of its place could draw a false screen over the app. */
const styles =
  /^(?:color|background-color|font-(?:size|weight|style|family)|text-(?:align|decoration.*|indent)|line-height|(?:max-)?width|display|flex(?:-.+)?|align-items|justify-content|gap|(?:margin|padding|border)-(?!image).+)$/

let purifier: Promise<DOMPurify> | undefined

async function prepare() {
  const { default: create } = await import('dompurify')
  const purify = create(window)
  purify.addHook('afterSanitizeAttributes', (node) => {
    for (const name of ['href', 'src', 'poster']) {
      const address = node.getAttribute(name)
      // A picture within the text has no address to reach out to.
      if (address === null || (node.tagName === 'IMG' && /^data:image\/(?:png|jpe?g|gif|webp);/i.test(address)))
        continue
      const safe = safeUrl(address)
      if (safe) node.setAttribute(name, safe)
      else node.removeAttribute(name)
    }
    if (node.tagName === 'A') {
      node.setAttribute('target', '_blank')
      node.setAttribute('rel', 'noopener noreferrer')
    }
    const { style } = node as HTMLElement
    for (const name of Array.from(style ?? [])) if (!styles.test(name)) style.removeProperty(name)
  })
  return purify
}

/** Makes HTML from a server safe to show: texts, tables, pictures and links stay; nothing in it runs. */
export async function sanitise(html: string) {
  purifier ??= prepare().catch((error: unknown) => {
    // Without a network its code may not have come: the next text asks again.
    purifier = undefined
    throw error
  })
  const purify = await purifier
  return purify.sanitize(html, {
    ALLOWED_TAGS: tags.split(' '),
    ALLOWED_ATTR: attributes.split(' '),
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })
}

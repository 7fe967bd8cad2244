import { safePicture, safeUrl } from '@/api'
import { loadOnce } from '@/common'

const tags =
  'a article audio b blockquote br caption center code col colgroup dd del div dl dt em figcaption figure font h1 h2 h3 h4 h5 h6 ' +
  'hr i img li ol p pre s section small source span strike strong sub sup table tbody td tfoot th thead tr u ul video'
/** The attributes that are kept. A class or id would match the app's own styles and scripts. */
const attributes = 'align alt color colspan controls height href poster rowspan size src style title valign width'
/** Styles that editors and chat cards use. Anything that positions an element could draw a fake screen over the app. */
const styles =
  /^(?:color|background-color|font-(?:size|weight|style|family)|text-(?:align|decoration.*|indent)|line-height|(?:max-)?width|display|flex(?:-.+)?|align-items|justify-content|gap|(?:margin|padding|border)-(?!image).+)$/

/** Loads the code that cleans HTML. Without a network this may fail. */
const prepare = loadOnce(async () => {
  const { default: create } = await import('dompurify')
  const purify = create(window)
  purify.addHook('afterSanitizeAttributes', (node) => {
    for (const name of ['href', 'src', 'poster']) {
      const address = node.getAttribute(name)
      // Pictures that are contained in the text are kept, because they can't send requests.
      if (address === null || (node.tagName === 'IMG' && /^data:image\/(?:png|jpe?g|gif|webp);/i.test(address)))
        continue
      const safe = (node.tagName === 'IMG' ? safePicture : safeUrl)(address)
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
})

/** Makes HTML from a server safe to show: texts, tables, pictures and links stay; no script runs. */
export async function sanitise(html: string) {
  const purify = await prepare()
  return purify.sanitize(html, {
    ALLOWED_TAGS: tags.split(' '),
    ALLOWED_ATTR: attributes.split(' '),
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })
}

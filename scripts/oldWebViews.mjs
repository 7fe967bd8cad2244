// Shop terminals keep the web view they were sold with. This looks through the built app for script and
// style that Chrome 87 doesn't know.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path/posix'
import { parseAst } from 'vite'

/**
 * Functions that are newer than Chrome 87, and the version that has them. To use one of them, add it to `src/olderBrowsers.ts` and
 * remove it here.
 */
const missingCalls = {
  randomUUID: 92,
  canParse: 120,
  structuredClone: 98,
  groupBy: 117,
  withResolvers: 119,
  fromAsync: 121,
  toWellFormed: 111,
  isSubsetOf: 122,
  throwIfAborted: 100,
  checkVisibility: 105,
  showPicker: 99,
  showPopover: 114,
  startViewTransition: 111,
}

const faults = []
/** The PDF library supports old browsers, and checks before it calls what they lack. */
const asksBefore = /\/pdf/

function* files(folder) {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    if (entry.isDirectory()) yield* files(path)
    else yield path
  }
}

/** Syntax younger than Chrome 87, by node. */
function tooYoung(node, depth) {
  if (node.type === 'StaticBlock') return 'a static block in a class (94)'
  if (node.type === 'PrivateIdentifier' && node.inExpression) return '"#field in object" (91)'
  if (node.type === 'AwaitExpression' && depth === 0) return 'await outside a function (89)'
  if (node.type === 'Literal' && node.regex && /[dv]/.test(node.regex.flags))
    return `the pattern flag "${node.regex.flags}" (90)`
  // Vue writes inert="false" where the browser doesn't know the property.
  if (node.type === 'Property' && node.key.name === 'inert') return ':inert in place of v-locked (102)'
  return undefined
}

function walk(node, file, depth) {
  if (!node || typeof node !== 'object') return
  if (Array.isArray(node)) return node.forEach((item) => walk(item, file, depth))
  if (typeof node.type !== 'string') return
  if (node.type === 'BinaryExpression' && node.operator === 'in') node.left.inExpression = true
  const why = tooYoung(node, depth)
  if (why) faults.push(`${file}: ${why}`)
  const called = node.type === 'CallExpression' && (node.callee.property ?? node.callee).name
  const isOptional = node.optional || node.callee?.optional
  if (called && Object.hasOwn(missingCalls, called) && !isOptional && !asksBefore.test(file))
    faults.push(`${file}: ${called}() (${missingCalls[called]})`)
  const inner = /Function/.test(node.type) ? depth + 1 : depth
  for (const key in node) if (key !== 'type' && key !== 'loc') walk(node[key], file, inner)
}

/** Style that an old web view drops without a word. */
const styles = [
  [/:has\(/, ':has() (105)'],
  [/:(?:is|where)\(/, ':is() and :where() (88)'],
  [/@layer|@container|@scope/, '@layer, @container and @scope (99 and later)'],
  [/color-mix\(|oklch\(|\blab\(/, 'new colour functions (111)'],
  [/(?:^|[;{\s])aspect-ratio:/, 'aspect-ratio (88)'],
  [/(?:^|[;{\s])accent-color:/, 'accent-color (93)'],
  [/\d[dsl]v[hw]\b/, 'dvh and its like (108)'],
  [/(?:^|[;{])(?:translate|rotate|scale):/, 'translate, rotate and scale on their own (104)'],
  [/overflow(?:-[xy])?:\s*clip/, 'overflow: clip (90)'],
  [/[{;}]\s*&/, 'nested rules (112)'],
  [/@media[^{]*\bnot\s*\(/, '"@media not (" (104), which "width < 480px" becomes: "max-width: 479px" stays'],
]

for (const file of files('dist')) {
  if (/\.m?js$/.test(file)) walk(parseAst(readFileSync(file, 'utf8')).body, file, 0)
  if (file.endsWith('.css')) {
    const text = readFileSync(file, 'utf8')
    for (const [pattern, name] of styles) {
      const found = pattern.exec(text)
      if (found) faults.push(`${file}: ${name}: …${text.slice(Math.max(0, found.index - 40), found.index + 30)}…`)
    }
  }
}
if (faults.length) {
  console.error([...new Set(faults)].join('\n'))
  process.exit(1)
}
console.log('old web views: script and style run from Chrome 87')

// The app's own English: `npm run texts` adds the texts that the code uses and that are still missing.
// With --check it only lists them, as `npm test` does.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'

/** The folders with the app's own English, and with that of the demo retailer's pack. Every chain has such a pack. */
const [appFolder, chainFolder] = ['src/english', 'server/sandbox/english']
const read = (path) => readFileSync(path, 'utf8')

/** Texts stand beside their keys: `t('Save', '保存')`, `['Save', '保存']`, `label: '保存', labelLang: 'Save'`. */
const patterns = [
  /'(?<key>(?!aria-)[\w.-]+)',\s*(?<quote>['"`])(?<text>(?:(?!\k<quote>).)*\p{Script=Han}(?:(?!\k<quote>).)*)\k<quote>/gu,
  /(?:label|name|text|title): '(?<text>[^']*)',(?:\s+\w+: (?:true|false),)?\s+\w*[lL]ang\w*: '(?<key>[^']+)'/g,
  /\w*[lL]ang\w*: '(?<key>[^']+)',\s+(?:label|name|text|title): '(?<text>[^']*)'/g,
  /\b\w*Lang: '(?<key>[^']+)'/g,
  /\bkey: '(?<key>[^']+)',\s+(?:label|name|text): '(?<text>[^']*)'/g,
  /\b(?:label|name|text): '(?<text>[^']*)',\s+key: '(?<key>[^']+)'/g,
]
/** Finds texts that a page reads only once: they wouldn't change when its pack is loaded later. */
const readOnce = /^const \w+(?:: [^=\n]+)? =(?:(?!=>|computed\(|\) \{|\n\S).)*?\bt\(\s*'[^\n]*/gms
/** Code that runs only once: a component's script, and the composables of a module, without their indentation. */
const setupOf = (path, source) =>
  path.endsWith('.vue')
    ? source
    : (source.match(/^export function use[A-Z][^]*?^}/gm) ?? []).join('\n').replace(/^ {2}/gm, '')
/** Rooms that read no texts of a pack, and papers, which are printed in Chinese. */
const withoutPack = /^(platform|common|store|localdb|print\/template(?!\/render)|pages\/dev)\//

/** A file that uses a language pack takes all its texts from there. */
const readsPack = /\buseTexts\((?!\))|\buse\w+Texts\(|\bTranslate\b|\{[^{}]*\bt\b[^{}]*\} = /
/** The usual words of dialogs and loading masks, which `usualWords.ts` translates everywhere. */
const usualWords = [...read('src/api/usualWords.ts').matchAll(/\['\w+', '(.+)'\]/g)].map(([, text]) => text)
/** Chinese that isn't shown, or that has its key: comments, values that are compared or logged, `t(labelLang, '保存')`. */
const allowedChinese = [
  ...patterns,
  /^\s*(?:\/\/|\/?\*).*|\s\/\/ .*|<style[^]*/gm,
  /[!=]== '[^']*'|'[^']*' [!=]==|\.includes\('[^']*'\)|\/[^/\n]+\/\.test|\blogger\.[^\n]*/g,
  /\bt\(\s*[^'"`]+?,\s*'[^']*'/g,
  new RegExp(`'(?:${usualWords.join('|')})'`, 'g'),
]
/** The texts that stay Chinese in every language, by file, or "all" for a whole file. */
const fixedByFile = Object.assign({}, ...Object.values(JSON.parse(read('scripts/fixedTexts.json'))))

/** The Chinese of a file that would stand on an English page. */
function withoutKey(path, source) {
  const fixedTexts = fixedByFile[path] ?? []
  if (fixedTexts === 'all' || !readsPack.test(source)) return []
  const rest = allowedChinese.reduce(
    (text, pattern) => text.replace(pattern, (found) => found.replace(/./g, ' ')),
    source,
  )
  return [...rest.matchAll(/[^'"`<>{}\n]*\p{Script=Han}[^'"`<>{}\n]*/gu)]
    .map(({ 0: text, index }) => ({ text: text.trim(), line: rest.slice(0, index).split('\n').length }))
    .filter(({ text }) => !fixedTexts.includes(text))
    .map(({ text, line }) => `src/${path}:${line}: "${text}"`)
}

/** A text whose key is still missing: `['', '保存']`. */
const emptyKey = /\[''[^'\]]*'[^']*\p{Script=Han}[^']*'\]/gu

/** Calls that translate what they are given: a text with its key, or a whole sentence that is its own key. */
const messageCalls = /\b(?:toast|dialogs\.\w+|showError|new ServerError)\(/g

/** The Chinese texts of messages that have no English. */
function unsaidInEnglish(path, source, english) {
  if (path.startsWith('pages/dev/') || fixedByFile[path] === 'all') return []
  const withoutComments = source.replace(/^\s*\/\/.*|\s\/\/ .*/gm, (found) => found.replace(/./g, ' '))
  return [...withoutComments.matchAll(messageCalls)].flatMap(({ 0: call, index }) => {
    const begin = index + call.length
    let end = begin
    for (let depth = 1; depth && end < withoutComments.length; end++)
      depth += { '(': 1, ')': -1 }[withoutComments[end]] ?? 0
    const said = patterns.reduce((text, pattern) => text.replace(pattern, ''), withoutComments.slice(begin, end))
    return [...said.matchAll(/(['"`])((?:(?!\1).)*\p{Script=Han}(?:(?!\1).)*)\1/gsu)]
      .map(([, , text]) => text.replaceAll('\\n', '\n'))
      .filter((text) => !(text in english) && !usualWords.includes(text) && !fixedByFile[path]?.includes(text))
      .map((text) => `src/${path}:${source.slice(0, index).split('\n').length}: "${text}"`)
  })
}

/** The name of the file with a feature's texts. Each feature has its own, so that parallel changes don't conflict. */
function fileOf(path) {
  const [room] = path.split('/')
  if (room !== 'pages') return room.replace(/\..*/, '')
  let folder = dirname(path)
  while (folder !== room && !existsSync(join('src', folder, 'routes.ts'))) folder = dirname(folder)
  return basename(folder === room ? dirname(path) : folder)
}

const earlyReads = []
/** Chinese texts without a key, in files whose other texts have keys. */
const keylessTexts = []
/** Chinese in messages, which may come from any room. */
const onlyChinese = []
/** The source code of the whole app. */
let sources = ''
/** The texts that the code reads from packs: the key, its Chinese text and the file it belongs to. */
function findUsedTexts() {
  const textsByKey = new Map()
  for (const path of readdirSync('src', { recursive: true })
    .map((name) => name.replaceAll('\\', '/'))
    .sort()) {
    if (!/(?<!\.test)\.(ts|vue)$/.test(path)) continue
    const source = read(join('src', path))
    sources += source
    onlyChinese.push(...unsaidInEnglish(path, source, english))
    if (withoutPack.test(path)) continue
    // Texts that are shown before the sign-in have their English in the app.
    if (/useTexts\(\)|useSignIn/.test(source) || path.endsWith('signInTexts.ts')) continue
    for (const [line] of setupOf(path, source).matchAll(readOnce)) earlyReads.push(`src/${path}: ${line.slice(0, 80)}`)
    keylessTexts.push(...withoutKey(path, source))
    for (const [text] of source.matchAll(emptyKey)) keylessTexts.push(`src/${path}: ${text}`)
    for (const { groups } of patterns.flatMap((pattern) => [...source.matchAll(pattern)])) {
      const { key, text = '' } = groups
      const known = textsByKey.get(key)
      if (!known || (!known.text && text)) textsByKey.set(key, { text, file: known?.file ?? fileOf(path) })
    }
  }
  return textsByKey
}

/** Most keys are words: "SelectBatch" begins as "Select batch". */
const draft = (key) => {
  const words = key
    .replace(/^.*\./, '')
    .replace(/[_-]/g, ' ')
    .replace(/([a-z])([A-Z0-9])/g, '$1 $2')
    .toLowerCase()
  return words.charAt(0).toUpperCase() + words.slice(1)
}
const gaps = (text) => text.match(/\{\d\}/g) ?? []
/**
 * Both texts must have the same placeholders. English may also choose a word by a value, even if the Chinese text
 * doesn't show that value: "{0|day|days}".
 */
const hasSameGaps = (text, translated) =>
  gaps(text).every((gap) => translated.includes(gap.slice(0, -1))) &&
  gaps(translated).every((gap) => text.includes(gap))

const packsIn = (folder) =>
  new Map(
    readdirSync(folder)
      .filter((name) => name.endsWith('.json'))
      .map((name) => [name.replace('.json', ''), JSON.parse(read(join(folder, name)))]),
  )
const packs = packsIn(appFolder)
const inPacks = Object.assign({}, ...packsIn(chainFolder).values())
const inApp = Object.assign({}, ...packs.values())
const english = { ...inPacks, ...inApp }
/** Keys that exist twice: such a text would hide the chain's, or that of another page. */
const doubleKeys = [...packs.values()]
  .flatMap(Object.keys)
  .filter((key, at, all) => key in inPacks || all.indexOf(key) < at)
const usedTexts = findUsedTexts()
/** All that may be a key: the names in the code, and those of the menus, which the back end sends. */
const names = new Set(
  [
    ...`${sources}${read('server/sandbox/world/modules.ts')}${read('server/sandbox/book/shopStock.ts')}`.matchAll(
      /['"`]([\w.-]+)['"`]|\b(\w+):/g,
    ),
  ].map(([, quoted, field]) => quoted ?? field),
)
/** Texts that the code no longer uses. In rooms without a pack, they are their own keys. */
const unusedKeys = Object.keys(english).filter((key) =>
  /\p{Script=Han}/u.test(key) ? !sources.includes(key.replaceAll('\n', '\\n')) : !names.has(key),
)
const missingTexts = [...usedTexts].filter(([key]) => !(key in english))
const wrongGaps = [...usedTexts].filter(
  ([key, { text }]) => text && english[key] && !text.includes('${') && !hasSameGaps(text, english[key]),
)

for (const key of doubleKeys)
  console.error(
    `${key}: has two English texts. Keep the one in ${chainFolder} if chains have it in their own packs, or else one in ${appFolder}`,
  )
for (const [key, { text }] of wrongGaps)
  console.error(`${key}: use the same placeholders ({0}, {1} …) in "${english[key]}" as in "${text}"`)
if (keylessTexts.length)
  console.error(
    `These texts have no key, so they are Chinese in every language. Write t('key', '…'), or list them in scripts/fixedTexts.json if they should be.\n  ${keylessTexts.join('\n  ')}\n`,
  )
if (onlyChinese.length)
  console.error(
    `These messages have no English. Add it to ${appFolder}/said.json, with the Chinese sentence as its key. If the message contains values, write ['key', '… {0}', value] instead.\n  ${onlyChinese.join('\n  ')}\n`,
  )
for (const key of unusedKeys)
  console.error(`"${key}": delete this text from ${appFolder} or ${chainFolder}, because the code no longer uses it`)
for (const line of earlyReads)
  console.error(
    `${line}\n  reads its text only once, perhaps before its language pack has loaded: put it into computed()`,
  )
const isFaulty = [doubleKeys, wrongGaps, keylessTexts, onlyChinese, unusedKeys, earlyReads].some(({ length }) => length)
if (process.argv.includes('--check')) {
  for (const [key, { text }] of missingTexts) console.error(`${key}: no English for "${text}"`)
  if (missingTexts.length) console.error('\nRun `npm run texts`: it writes drafts of them. Then correct their wording.')
  process.exit(isFaulty || missingTexts.length ? 1 : 0)
}
for (const [key, { text, file }] of missingTexts) {
  const pack = packs.get(file) ?? packs.set(file, {}).get(file)
  pack[key] = [draft(key), ...gaps(text)].join(' ')
  writeFileSync(join(appFolder, `${file}.json`), `${JSON.stringify(pack, null, 2)}\n`)
  console.log(`${file}.json  ${key}: "${pack[key]}" for "${text}"`)
}
if (missingTexts.length) console.log('\nThese are drafts, made from the keys: please correct their wording.')
else if (!isFaulty) console.log('English texts: complete')

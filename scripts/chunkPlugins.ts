import type { Plugin } from 'vite'

type Bundle = Parameters<Extract<Plugin['generateBundle'], (...args: never[]) => unknown>>[1]
type Chunk = Extract<Bundle[string], { type: 'chunk' }>

const chunksOf = (bundle: Bundle) => Object.values(bundle).filter((file): file is Chunk => file.type === 'chunk')

/** All that a page needs before it shows, without the entry file. */
function firstFiles(chunks: Chunk[], page: string) {
  const files = new Set<string>()
  const collect = (name: string) => {
    const chunk = chunks.find((other) => other.fileName === name)
    if (!chunk || chunk.isEntry || files.has(name)) return
    files.add(name)
    for (const style of chunk.viteMetadata?.importedCss ?? []) files.add(style)
    chunk.imports.forEach(collect)
  }
  const first = chunks.find((chunk) => chunk.facadeModuleId?.endsWith(page))
  if (first) collect(first.fileName)
  return [...files]
}

/** The first page's code is asked for with the app's own, not after it has run. */
export const preloadFirstPage = (page: string): Plugin => ({
  name: 'preload-first-page',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    // The customer's screen has nothing to do with it.
    handler: (html, { bundle = {}, path }) =>
      (path === '/index.html' ? firstFiles(chunksOf(bundle), page) : [])
        .filter((file) => !html.includes(file))
        .map((file) => ({
          tag: 'link',
          attrs: file.endsWith('.css')
            ? { rel: 'preload', as: 'style', crossorigin: true, href: `/${file}` }
            : { rel: 'modulepreload', crossorigin: true, href: `/${file}` },
          injectTo: 'head' as const,
        })),
  },
})

/** The files that get a new name with a changed one: each names those it loads. */
function renamedWith(changed: Chunk, chunks: Chunk[]) {
  const renamed = new Set([changed])
  for (const { fileName } of renamed) {
    for (const chunk of chunks) if ([...chunk.imports, ...chunk.dynamicImports].includes(fileName)) renamed.add(chunk)
  }
  return [...renamed].map((chunk) => chunk.fileName)
}

/** Fails a build that would have devices fetch too much: at the first start, or anew for a page that has changed. */
export const checkDownloads = (page: string, most: { firstStart: number; renamed: number }): Plugin => ({
  name: 'check-downloads',
  apply: 'build',
  generateBundle(_options, bundle) {
    const chunks = chunksOf(bundle)
    const first = firstFiles(chunks, page)
    // Without the table of all pages, which grows with them.
    const size = chunks.reduce((sum, { fileName, code }) => sum + (first.includes(fileName) ? code.length : 0), 0)
    if (size > most.firstStart)
      this.error(
        `The first page needs ${size} bytes of script, more than ${most.firstStart}: load later what it doesn't show.`,
      )
    for (const chunk of chunks.filter(({ facadeModuleId }) => facadeModuleId?.includes('/src/pages/'))) {
      const renamed = renamedWith(chunk, chunks)
      if (renamed.length > most.renamed)
        this.error(
          `A change of ${chunk.name} renames ${renamed.length} files (${renamed.slice(0, 5).join(', ')} …): what pages share must not load pages.`,
        )
    }
  },
})

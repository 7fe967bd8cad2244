import { brotliCompressSync, constants } from 'node:zlib'
import type { Plugin } from 'vite'

type Bundle = Parameters<Extract<Plugin['generateBundle'], (...args: never[]) => unknown>>[1]
type Chunk = Extract<Bundle[string], { type: 'chunk' }>

const chunksOf = (bundle: Bundle) => Object.values(bundle).filter((file): file is Chunk => file.type === 'chunk')

const chunkOf = (chunks: Chunk[], module: string) =>
  chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(module)))

/** All that these modules need before they run. */
function filesOf(chunks: Chunk[], ...modules: string[]) {
  const files = new Set<string>()
  const collect = (chunk?: Chunk) => {
    if (!chunk || files.has(chunk.fileName)) return
    files.add(chunk.fileName)
    for (const style of chunk.viteMetadata?.importedCss ?? []) files.add(style)
    for (const name of chunk.imports) collect(chunks.find(({ fileName }) => fileName === name))
  }
  for (const module of modules) collect(chunkOf(chunks, module))
  return [...files]
}

/** The first page's code is requested together with the app's own, and not after that has run. */
export const preloadFirstPage = (page: string): Plugin => ({
  name: 'preload-first-page',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    // The customer's screen has nothing to do with it.
    handler: (html, { bundle = {}, path }) =>
      (path === '/index.html' ? filesOf(chunksOf(bundle), page) : [])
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

/** The files that get a new name when one of them changes: each contains the names of those it loads. */
function renamedWith(changed: Chunk, chunks: Chunk[]) {
  const renamed = new Set([changed])
  for (const { fileName } of renamed) {
    for (const chunk of chunks) if ([...chunk.imports, ...chunk.dynamicImports].includes(fileName)) renamed.add(chunk)
  }
  return [...renamed].map((chunk) => chunk.fileName)
}

/** The size of a file as a phone downloads it. */
function compressedSize(file: Bundle[string]) {
  const content = file.type === 'chunk' ? file.code : file.source
  return brotliCompressSync(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }).length
}

/** Fails a build that would have devices fetch too much: before the first page shows, or anew for a page that has changed. */
export const checkDownloads = (page: string, limits: { firstPage: number; renamed: number }): Plugin => ({
  name: 'check-downloads',
  apply: 'build',
  generateBundle(_options, bundle) {
    const chunks = chunksOf(bundle)
    const firstPageFiles = filesOf(chunks, '/src/main.ts', page)
    // This table grows with every page.
    if (firstPageFiles.includes(chunkOf(chunks, '/src/routes.ts')!.fileName))
      this.error('The first page waits for the table of all pages: import src/routes.ts when it is needed.')
    const size = firstPageFiles.reduce((sum, name) => sum + compressedSize(bundle[name]), 0)
    if (size > limits.firstPage)
      this.error(
        `The first page needs ${size} bytes of script and style, compressed, more than ${limits.firstPage}: load later what it doesn't show.`,
      )
    for (const chunk of chunks.filter(({ facadeModuleId }) => facadeModuleId?.includes('/src/pages/'))) {
      const renamed = renamedWith(chunk, chunks)
      if (renamed.length > limits.renamed)
        this.error(
          `A change of ${chunk.name} renames ${renamed.length} files (${renamed.slice(0, 5).join(', ')} …): what pages share must not load pages.`,
        )
    }
  },
})

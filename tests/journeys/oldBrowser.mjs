// Runs the journeys that cover most in a browser as old as the web views of shops, because what works in today's browsers may
// fail there.
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { brotliDecompressSync } from 'node:zlib'
import { note } from '../../scripts/note.mjs'

const journeys = ['heldOrder', 'scanJobs']
const folder = resolve('.cache/chrome88')
const browser = `${folder}/chromium`
/** Gives up after two minutes if a host never answers, where npm would take five. */
const options = { cwd: folder, stdio: 'pipe', timeout: 120_000, maxBuffer: Infinity }
const run = (program, ...args) => execFileSync(program, args, options)

/**
 * Installs the browser from an npm package. The project doesn't depend on that, because users who only start the app would
 * download it, too.
 */
function install() {
  if (`${process.platform} ${process.arch}` !== 'linux x64') throw new Error('It is made for Linux on x64.')
  mkdirSync(folder, { recursive: true })
  run('npm', 'pack', 'chrome-aws-lambda@5.5.0', '--prefer-offline', '--fetch-retries=0')
  const packed = run('tar', '-xzOf', 'chrome-aws-lambda-5.5.0.tgz', 'package/bin/chromium.br')
  writeFileSync(browser, brotliDecompressSync(packed), { mode: 0o755 })
}

try {
  if (!existsSync(browser)) install()
  run(browser, '--no-sandbox', '--disable-gpu', '--dump-dom', 'about:blank')
} catch (error) {
  // Deletes the folder, so that the browser is downloaded again next time.
  rmSync(folder, { recursive: true, force: true })
  note(`Left out: journeys in an old web view, since Chrome 88 can't be had here. ${error.message.split('\n')[0]}`)
  process.exit()
}
process.env.CHROMIUM = browser
process.argv.push(...journeys)
await import('./run.mjs')

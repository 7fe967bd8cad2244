// Installs what the project needs and this machine lacks.
import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { findBrowser } from './browser.mjs'

const run = (command, ...args) => execFileSync(command, args, { stdio: 'inherit' })
const has = (command, ...args) => spawnSync(command, args, { stdio: 'ignore' }).status === 0

export function installPackages() {
  const mark = 'node_modules/.installed'
  const wanted = readFileSync('package-lock.json', 'utf8')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return
  console.log('Installing packages…')
  run('npm', 'ci', '--loglevel=error')
  writeFileSync(mark, wanted)
}

/** Macs come with Chinese fonts, and mostly without the program that lists them. */
const hasChineseFont = () => process.platform === 'darwin' || has('sh', '-c', 'fc-list :lang=zh | grep -q .')

/** A browser and a Chinese font for the tests. Where this can't install them it says what to install. */
export function installBrowser() {
  const missing = []
  if (!findBrowser()) missing.push('chromium-headless-shell')
  if (!hasChineseFont()) missing.push('fonts-noto-cjk')
  if (!missing.length) return
  if (process.getuid?.() === 0 && has('apt-get', '--version')) {
    // Without fontconfig nobody could tell next time that the font is there.
    if (!has('fc-list', '--version')) missing.push('fontconfig')
    run('apt-get', 'update', '-qq')
    run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', ...missing)
    return
  }
  console.error(
    `The tests need a browser and a Chinese font. Please install: ${missing.join(', ')} (or name a browser in CHROMIUM).`,
  )
  process.exit(1)
}

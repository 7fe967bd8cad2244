// Installs what the project needs and this machine lacks.
import { execFileSync, execSync, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { findBrowser } from './browser.mjs'

const run = (command, ...args) => execFileSync(command, args, { stdio: 'inherit' })
const has = (command, ...args) => spawnSync(command, args, { stdio: 'ignore' }).status === 0

export function installPackages() {
  const mark = 'node_modules/.installed'
  const wanted = readFileSync('package-lock.json', 'utf8')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return
  console.log('Installing packages…')
  // By a shell: on Windows npm and npx are scripts.
  execSync('npm ci --loglevel=error', { stdio: 'inherit' })
  writeFileSync(mark, wanted)
}

/** Macs and Windows come with Chinese fonts, and mostly without the program that lists them. */
const hasChineseFont = () => process.platform !== 'linux' || has('sh', '-c', 'fc-list :lang=zh | grep -q .')

/** A browser and a Chinese font for the tests. Where this can't install them it says what to install. */
export function installBrowser() {
  const missing = []
  if (!findBrowser()) missing.push('chromium-headless-shell')
  const hasFont = hasChineseFont()
  if (!hasFont) missing.push('fonts-noto-cjk')
  if (!missing.length) return
  // Ubuntu has no such browser.
  if (process.getuid?.() === 0 && has('grep', '-qx', 'ID=debian', '/etc/os-release')) {
    // Without fontconfig nobody could tell next time that the font is there.
    if (!has('fc-list', '--version')) missing.push('fontconfig')
    run('apt-get', 'update', '-qq')
    run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', ...missing)
    return
  }
  // Playwright has a browser of its own: once it is there, this takes half a second. As root it installs a font, too.
  const install = `npx playwright-core install --only-shell chromium${hasFont ? '' : ' --with-deps'}`
  const mayInstall = hasFont || process.getuid?.() === 0
  if (mayInstall && spawnSync(install, { shell: true, stdio: 'inherit' }).status === 0) return
  console.error(`The tests need a browser and a Chinese font. Please install them:
  Debian and Ubuntu: ${install}
  any system: Google Chrome (or name another browser in CHROMIUM) and Noto Sans CJK`)
  process.exit(1)
}

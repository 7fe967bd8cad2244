import { chromium } from 'playwright-core'
const [,, out, width, ...files] = process.argv
const b = await chromium.launch({ executablePath: '/usr/bin/chromium-headless-shell' })
const p = await b.newPage({ viewport: { width: files.length * (Number(width) + 10), height: 600 } })
const { writeFileSync } = await import('node:fs')
writeFileSync('/tmp/company-look/sheet.html', `<body style="margin:0;display:flex;gap:10px;background:#888;align-items:start">${files.map((f) => `<img src="${f}.png" width="${width}">`).join('')}`)
await p.goto('file:///tmp/company-look/sheet.html'); await p.waitForTimeout(300)
await p.screenshot({ path: `/tmp/company-look/${out}.png`, fullPage: true }); await b.close()

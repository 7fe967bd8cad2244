// What the app's layer adds to a look-up of a barcode among 100,000 products, against SQLite alone.
import { readFileSync } from 'node:fs'
import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { register } from 'tsx/esm/api'

register({ tsconfig: 'tsconfig.app.json' })
const dist = new URL('../../node_modules/@sqlite.org/sqlite-wasm/dist/', import.meta.url)
const { default: init } = await import(new URL('index.mjs', dist).href)
const { useDriver } = await import('../../src/localdb/connection')
const { createTable } = await import('../../src/localdb/statements')
const { insertSqlBatch, selectInformation } = await import('../../src/localdb/SQlite')
const { Disk, loader, openWindow } = await import('../../tests/support/disk')

const products = Array.from({ length: 100_000 }, (_, i) => ({
  groupId: 1,
  skuId: i,
  skuCode: `S${i}`,
  barcode: `69${i * 7919}`,
  skuName: `衬衫 ${i}`,
}))
const codes = Array.from({ length: 5000 }, (_, i) => products[(i * 37) % products.length].barcode)

let sqlite: Sqlite3Static | undefined
const load = async (options?: object) => (sqlite = (await init(options)) as Sqlite3Static)
useDriver(openWindow(new Disk(), loader(load, readFileSync(new URL('sqlite3.wasm', dist)))))
for (let i = 0; i < products.length; i += 5000) await insertSqlBatch('product', products.slice(i, i + 5000))

function fillAlone(): Database {
  const db = new sqlite!.oo1.DB(':memory:')
  for (const { sql } of createTable('product')) db.exec(sql)
  db.exec('BEGIN')
  const insert = db.prepare('INSERT INTO product (groupId, skuId, skuCode, barcode, skuName) VALUES (?, ?, ?, ?, ?)')
  for (const row of products) insert.bind(Object.values(row)).stepReset()
  db.exec('COMMIT')
  return db
}

const db = fillAlone()
const alone = (code: string) =>
  db.selectObjects('SELECT * FROM product WHERE barcode = ? COLLATE NOCASE AND groupId = ?', [code, 1])
const withLayer = (code: string) =>
  selectInformation('product', [
    { key: 'barcode', value: code, collateNocase: true },
    { key: 'groupId', value: 1 },
  ])

async function microseconds(lookUp: (code: string) => unknown[] | Promise<unknown[]>) {
  const start = performance.now()
  for (const code of codes) if ((await lookUp(code)).length !== 1) throw new Error(`${code} was not found`)
  return ((performance.now() - start) / codes.length) * 1000
}

// In turns, so that other work on the machine weighs on both.
const best = { layer: Infinity, alone: Infinity }
for (let round = 0; round < 5; round++) {
  best.layer = Math.min(best.layer, await microseconds(withLayer))
  best.alone = Math.min(best.alone, await microseconds(alone))
}
console.log(
  `look-up of a barcode among 100,000: ${best.layer.toFixed(0)} µs, SQLite alone ${best.alone.toFixed(0)} µs, ratio ${(best.layer / best.alone).toFixed(2)}`,
)
// The app's timer for the next day would keep this running.
process.exit(0)

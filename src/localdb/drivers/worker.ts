import sqlite from '@sqlite.org/sqlite-wasm'
import { needsBlocks, onBlocks } from './blockFiles'
import { callDriver, type Call, type DbError } from './driver'
import { sqliteOnFiles } from './sqlite'

export type Question = { id: number; call: Call; args: unknown[] }
export type Answer = { id: number; result?: unknown; error?: Pick<DbError, 'code' | 'details'> }

const onFiles = sqliteOnFiles(sqlite)
const driver = needsBlocks().then((isOld) => (isOld ? onBlocks(onFiles) : onFiles))
const answer = (message: Answer, transfer: Transferable[] = []) => postMessage(message, { transfer })

addEventListener('message', async ({ data: { id, call, args } }: MessageEvent<Question>) => {
  try {
    const result = await callDriver(await driver, call, args)
    answer({ id, result }, result instanceof ArrayBuffer ? [result] : [])
  } catch (error) {
    const { code, details } = error as DbError
    answer({ id, error: { code, details } })
  }
})

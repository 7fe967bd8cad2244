import type { PrintItem } from '../../../src/print/service/PrintJob'
import { wire } from '../../../src/print/service/wire'

/** A parsed message of the app: the command, the page values and the items. */
export interface Message {
  act: string
  task: string
  page: Record<string, string>
  items: PrintItem[]
}

export function readMessage(text: string): Message {
  const page: Record<string, string> = {}
  const items: PrintItem[] = []
  for (const entry of text.split(wire.delimiter)) {
    const at = entry.indexOf('=')
    const [name, value] = [entry.slice(0, at), entry.slice(at + 1)]
    const [, number, field] = /^(\d+)_(.+)$/.exec(name) ?? []
    if (number) (items[Number(number) - 1] ??= {})[field] = value
    else if (at > 0) page[name] = value
  }
  return { act: page.act ?? '', task: page[wire.task] ?? '', page, items: items.filter(Boolean) }
}

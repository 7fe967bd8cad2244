import type { Text } from '@/api'
import { useAttempt, type Found } from '@/changes'
import type { RecordKind } from './useRecord'
import type { RecordForm } from './useRecordForm'

/** A new record that was sent, and the ids of similar records from before. */
interface Sent<R> {
  record: R
  others: number[]
}

/** Creates a new record only once. If there was no answer, the record is looked for among similar ones before it is sent again. */
export function useCreation<R extends object>(
  kind: Pick<RecordKind<R>, 'create' | 'alike' | 'load'>,
  form: RecordForm<R>,
  texts: { doing: Text; open: Text },
) {
  /** Whether the long texts are the same. They distinguish the user's record from a similar one of a colleague. */
  const hasSameWords = (sentRecord: R, storedRecord: R) =>
    form.rows.every((row) => {
      const [sentText, storedText] = [sentRecord, storedRecord].map((record) =>
        String((record as Record<string, unknown>)[row.field] ?? '').trim(),
      )
      return row.kind !== 'text' || !row.long || !sentText || !storedText || sentText === storedText
    })

  async function find({ record, others }: Sent<R>): Promise<Found<{ id: number }>> {
    for (const similarId of (await kind.alike!(record)).filter((other) => !others.includes(other))) {
      if (hasSameWords(record, await kind.load(similarId))) return { result: { id: similarId } }
    }
    return 'missing'
  }
  const attempt = useAttempt<Sent<R>, { id: number }>({ name: () => `record:${form.draft}`, find, t: form.t, texts })

  return {
    last: attempt.last,
    settle: attempt.settle,
    create() {
      const record = form.sending()
      const buildNote = async () => ({ record: form.withoutSecrets(record), others: await kind.alike!(record) })
      return attempt.send(buildNote, async () => {
        const created = await kind.create!(record)
        if (created === 'saved') return { id: 0 }
        // Without an id the record may still have been created, so it is looked for.
        if (!created?.id) throw new Error('a new record without a number')
        return created
      })
    },
  }
}

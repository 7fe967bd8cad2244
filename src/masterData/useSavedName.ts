import { ref } from 'vue'

/** Keeps the saved name of a record for its page's title, so that users notice when they type a new record over it by mistake. */
export function useSavedName<R>(load: (id: number) => Promise<R>, nameField: keyof R) {
  const savedName = ref('')
  return {
    savedName,
    async loadNamed(id: number) {
      const record = await load(id)
      savedName.value = String(record[nameField] ?? '')
      return record
    },
  }
}

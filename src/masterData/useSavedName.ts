import { ref } from 'vue'

/** Learns the name with which a record is saved, for the title of its page: the next one may be typed over it by mistake. */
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

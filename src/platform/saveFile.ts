/** Hands a file to whatever the device opens or keeps it with. */
export function saveFile(name: string, content: Blob) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/** A file's name as people read it. A "%" may be part of it: then only what is encoded is decoded. */
export const nameInAddress = (address: string) =>
  new URL(address).pathname
    .split('/')
    .pop()!
    .replace(/(%[\da-f]{2})+/gi, (part) => {
      try {
        return decodeURIComponent(part)
      } catch {
        return part
      }
    })

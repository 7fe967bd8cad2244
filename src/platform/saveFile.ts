/** Offers a file to the device, which opens or saves it. */
export function saveFile(name: string, content: Blob) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/**
 * The readable file name in an address. Only valid escape sequences are decoded, because a name may contain a plain
 * "%".
 */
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

/** `fetch` can't report the progress of an upload, XMLHttpRequest can. Errors are the same as those of `fetch`. */
export function sendWithProgress(
  url: string,
  init: RequestInit,
  progress: (percent: number) => void,
): Promise<Response> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open(init.method ?? 'GET', url)
    for (const [name, value] of Object.entries(init.headers ?? {})) request.setRequestHeader(name, value)
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable) progress(Math.floor((loaded / total) * 100))
    }
    request.onload = () => {
      const headers = { 'content-type': request.getResponseHeader('content-type') ?? '' }
      resolve(new Response(request.responseText || null, { status: request.status, headers }))
    }
    request.onerror = request.onabort = () => reject(new TypeError('No answer'))
    init.signal?.addEventListener('abort', () => request.abort())
    request.send(init.body as XMLHttpRequestBodyInit)
  })
}

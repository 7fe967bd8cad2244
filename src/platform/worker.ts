interface Reply<Answer> {
  answer?: Answer
  fault?: string
}

/** Asks a worker. Several questions may be on their way: each has a line of its own for its answer. */
export function askWorker<Answer>(worker: Worker, question?: unknown, transfer: Transferable[] = []) {
  const { port1: here, port2: there } = new MessageChannel()
  let notStarted: () => void
  return new Promise<Answer>((resolve, reject) => {
    here.onmessage = ({ data }: MessageEvent<Reply<Answer>>) =>
      data.fault === undefined ? resolve(data.answer!) : reject(new Error(data.fault))
    // Its code didn't load.
    notStarted = () => reject(new Error('The worker has not started.'))
    worker.addEventListener('error', notStarted)
    worker.postMessage(question, [there, ...transfer])
  }).finally(() => {
    worker.removeEventListener('error', notStarted)
    here.close()
  })
}

/** The worker's own side. */
export function answerWith<Question>(work: (question: Question) => unknown) {
  addEventListener('message', async ({ data, ports: [asker] }: MessageEvent<Question>) => {
    try {
      asker.postMessage({ answer: await work(data) })
    } catch (error) {
      asker.postMessage({ fault: String(error) })
    }
  })
}

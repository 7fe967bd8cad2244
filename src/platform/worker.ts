interface Reply<Answer> {
  answer?: Answer
  fault?: string
}

/**
 * Sends a request to a worker and resolves to its answer. Each request has its own channel, so several can run at once.
 */
export function askWorker<Answer>(worker: Worker, question?: unknown, transfer: Transferable[] = []) {
  const { port1: ownPort, port2: workerPort } = new MessageChannel()
  let notStarted: () => void
  return new Promise<Answer>((resolve, reject) => {
    ownPort.onmessage = ({ data }: MessageEvent<Reply<Answer>>) =>
      data.fault === undefined ? resolve(data.answer!) : reject(new Error(data.fault))
    // The worker's code could not be loaded.
    notStarted = () => reject(new Error('The worker has not started.'))
    worker.addEventListener('error', notStarted)
    worker.postMessage(question, [workerPort, ...transfer])
  }).finally(() => {
    worker.removeEventListener('error', notStarted)
    ownPort.close()
  })
}

/** Answers the requests, on the worker's side. */
export function answerWith<Question>(work: (question: Question) => unknown) {
  addEventListener('message', async ({ data, ports: [asker] }: MessageEvent<Question>) => {
    try {
      asker.postMessage({ answer: await work(data) })
    } catch (error) {
      asker.postMessage({ fault: String(error) })
    }
  })
}

import { hostState } from '../host-state'
import { cpuSample, memorySample, type CpuAnswer, type MemoryAnswer } from './machine-figures'
import { push } from '../messages'
import { native, nativeAnswer } from './native-library'

function sample(): void {
  if (hostState.isQuiting) return
  native.getKivoCpuInfo1()
  native.getKivoMmInfo((text) => push('EVENT_PC_USAGE', memorySample(nativeAnswer<MemoryAnswer>(text))))
  setTimeout(() => {
    if (hostState.isQuiting) return
    native.getKivoCpuInfo2((text) => push('EVENT_PC_USAGE', cpuSample(nativeAnswer<CpuAnswer>(text))))
  }, 1000)
}

/** Tells the UI every 40 s what the program and the machine use; each sample comes in two halves. */
export function startUsageSampling(): void {
  setInterval(sample, 40_000)
}

import type { HardwareInfo, UsageSample } from '@contract/host-messages'

interface Device {
  name?: string
  desc?: string
}

export interface HardwareAnswer {
  TotalOfPhysicsMemory?: string
  Devices?: { Processor?: Device[]; Display?: Device[]; AudioEndpoint?: unknown[]; DiskDrive?: unknown[] }
}

export interface MemoryAnswer {
  MainProcessVMTotal: string
  MainProcessVMPrivate: string
  SubProcess: { VMTotal: string; VMPrivate: string }[]
  PhysUsage: string
}

export interface CpuAnswer {
  KivoUsage: { main?: string; sub?: string }[]
  TotalUsage: string
}

const sum = (values: unknown[]): number =>
  values.reduce<number>((total, value) => total + (Number(value) || 0), 0)
const roundedUp = (bytes: number, unit: number) => Math.ceil(bytes / unit)

export const totalMemory = (answer: HardwareAnswer): number => Number(answer.TotalOfPhysicsMemory) || 0

/** The machine in the words of the usage report; a run of processors of one name counts as one. */
export function hardwareInfo(answer: HardwareAnswer): HardwareInfo {
  const { Processor = [], Display = [], AudioEndpoint, DiskDrive } = answer.Devices ?? {}
  const processors = Processor.filter(({ name }, index) => index === 0 || name !== Processor[index - 1].name)
  return {
    cpu: processors[0]?.name ?? '',
    memory: `${roundedUp(totalMemory(answer), 1024 ** 3)}G`,
    display: Display[0]?.desc || Display[0]?.name || '',
    otherInfo: JSON.stringify({ AudioEndpoint, Display, DiskDrive, Processor: processors }),
  }
}

export function memorySample(answer: Partial<MemoryAnswer>): UsageSample {
  const children = answer.SubProcess ?? []
  const total = sum([answer.MainProcessVMTotal, ...children.map((child) => child.VMTotal)])
  const own = sum([answer.MainProcessVMPrivate, ...children.map((child) => child.VMPrivate)])
  return {
    kivo_mem1: roundedUp(total, 1024 ** 2),
    kivo_mem: roundedUp(own, 1024 ** 2),
    mem: Number(answer.PhysUsage),
    eventTime: Date.now(),
  }
}

export function cpuSample(answer: Partial<CpuAnswer>): UsageSample {
  const shares = (answer.KivoUsage ?? []).map(({ main, sub }) => sub || main)
  return { kivo_cpu: sum(shares), cpu: Number(answer.TotalUsage), eventTime: Date.now() }
}

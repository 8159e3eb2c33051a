import { File, FileCode, FileImage, FileText, type LucideIcon } from 'lucide-react';

/** What stands behind a file's last dot, as "PDF"; nothing for names that begin with it. */
export function projectFileKind(name: string): string {
  const dot = name.lastIndexOf('.');
  const end = name.slice(dot + 1);
  return dot > 0 && end.length <= 5 ? end.toUpperCase() : '';
}

const CODE = /json|javascript|typescript|html|css|x-sh/;

export function iconOf({ type }: { type: string }): LucideIcon {
  if (type.startsWith('image/')) return FileImage;
  if (CODE.test(type)) return FileCode;
  return type.startsWith('text/') || type === 'application/pdf' ? FileText : File;
}

interface MemberAvatarPlaceHolderProps {
  bgColor: string;
  dataTestId?: string;
}

/** The avatar of a member whose profile is not known yet. */
export function MemberAvatarPlaceHolder({ bgColor, dataTestId }: MemberAvatarPlaceHolderProps) {
  return (
    <svg viewBox="0 0 26 26" aria-hidden="true" data-testid={dataTestId}>
      <circle cx="13" cy="13" r="13" fill={bgColor} />
      <ellipse cx="13" cy="10.8" rx="5.6" ry="6.1" fill="var(--white-color)" />
      <path
        d="M4.3 22.660a9.400 9.400 0 0 1 17.400 0 13 13 0 0 1-17.400 0z"
        fill="var(--white-color)"
      />
    </svg>
  );
}
